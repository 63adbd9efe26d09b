/** Shows, to the eye and to screen readers, whether a button that stays pressed is on; `look` is its class for that. */
export function showPressed(button: Element, isOn: boolean, look = 'on'): void {
  button.classList.toggle(look, isOn);
  button.ariaPressed = String(isOn);
}
