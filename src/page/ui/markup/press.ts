/** What the pointer presses has to stay in the document until it is let go: otherwise the click goes to nobody. */

/** A finger's click comes this much later than the end of its touch, at most. */
const CLICK_DELAY = 50;

let press: PointerEvent | undefined;
const waiting = new Set<() => void>();

/** Says so of the element and of what is around it; a press that became a drag needs no click. */
export function isPressed(element: Element): boolean {
  return press?.target instanceof Node && !press.defaultPrevented && element.contains(press.target);
}

/** Calls back once when the pointer has let go, and its click is through. */
export function whenReleased(listener: () => void): void {
  waiting.add(listener);
}

function release(): void {
  press = undefined;
  setTimeout(() => {
    const listeners = [...waiting];
    waiting.clear();
    for (const listener of listeners) listener();
  });
}

window.addEventListener('pointerdown', (event) => (press = event), true);
window.addEventListener('click', release, true);
window.addEventListener('pointercancel', release, true);
window.addEventListener(
  'pointerup',
  () => {
    const ended = press;
    setTimeout(() => ended && ended === press && release(), CLICK_DELAY);
  },
  true,
);
