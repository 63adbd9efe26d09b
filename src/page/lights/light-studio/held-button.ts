/**
 * Lasts while a button is pressed, by the pointer or by Enter or the space bar, and ends also when the window loses the
 * focus meanwhile.
 */
export function whileHeld(button: HTMLElement, begin: () => void, end: () => void): void {
  let isHeld = false;
  const press = () => {
    if (!isHeld) begin();
    isHeld = true;
  };
  const release = () => {
    if (isHeld) end();
    isHeld = false;
  };
  button.addEventListener('pointerdown', press);
  button.addEventListener('keydown', ({ key }) => {
    if (key === 'Enter' || key === ' ') press();
  });
  for (const type of ['pointerup', 'pointerleave', 'pointercancel', 'keyup', 'blur']) {
    button.addEventListener(type, release);
  }
}
