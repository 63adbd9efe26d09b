/** Shows whether a switch is on: by a class to the eye, and also to those who have the page read out. */
export function setPressed(button: Element, on: boolean, mark = 'on'): void {
  button.classList.toggle(mark, on);
  button.ariaPressed = String(on);
}
