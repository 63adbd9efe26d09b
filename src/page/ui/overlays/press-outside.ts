/**
 * Closes a menu or a popover by a press outside it, and outside the `others`. That press does nothing else: what lies
 * under it doesn't notice.
 */
export function closeByPressOutside(
  element: HTMLElement,
  close: () => void,
  signal: AbortSignal,
  ...others: HTMLElement[]
): void {
  window.addEventListener(
    'pointerdown',
    (press) => {
      const { target } = press;
      if (target instanceof Node && [element, ...others].some((inside) => inside.contains(target))) return;
      close();
      // The other buttons open the menu of what lies there.
      if (press.button === 0) swallow(press);
    },
    { capture: true, signal },
  );
}

function swallow(press: PointerEvent): void {
  // No mouse events follow then, but a click does.
  press.preventDefault();
  press.stopImmediatePropagation();
  const ended = new AbortController();
  const options = { capture: true, signal: ended.signal };
  const stopClick = (click: MouseEvent) => {
    // The keyboard's clicks and those of scripts have no pointer.
    if (!(click instanceof PointerEvent) || click.pointerId !== press.pointerId) return;
    click.preventDefault();
    click.stopImmediatePropagation();
  };
  window.addEventListener('click', stopClick, options);
  window.addEventListener('pointerdown', () => ended.abort(), options);
}
