// The areas by which a frameless window is dragged: as on a real platform, the page never hears of a press there.
// Runs as text, before any script of the page.

export function watchDragAreas(
  tell: (what: 'move-window' | 'double-click-frame', ...args: unknown[]) => void,
): void {
  /** Of all elements at a point the last one of the document decides, however they lie above each other. */
  const movesWindow = (x: number, y: number): boolean => {
    const found = document.elementsFromPoint(x, y).map((element) => ({
      element,
      region: getComputedStyle(element).getPropertyValue('app-region'),
      // The browser's top layer comes after the document.
      isOnTop: element.closest(':popover-open') !== null,
    }));
    const last = found
      .filter(({ region }) => region !== 'none')
      .reduce<(typeof found)[number] | undefined>((former, each) => {
        if (!former || former.isOnTop !== each.isOnTop) return former?.isOnTop ? former : each;
        const order = former.element.compareDocumentPosition(each.element);
        return order & Node.DOCUMENT_POSITION_FOLLOWING ? each : former;
      }, undefined);
    return last?.region === 'drag';
  };

  let press: { x: number; y: number } | undefined;
  for (const type of [
    'pointerdown',
    'mousedown',
    'pointerup',
    'mouseup',
    'click',
    'auxclick',
    'dblclick',
    'contextmenu',
  ]) {
    window.addEventListener(
      type,
      (event) => {
        // The keyboard's clicks and those of scripts come from nowhere.
        if (!(event instanceof MouseEvent) || !event.isTrusted) return;
        if (type.endsWith('click') && event.detail === 0) return;
        const { clientX: x, clientY: y } = event;
        if (type === 'pointerdown') press = movesWindow(x, y) ? { x, y } : undefined;
        if (!press) return;
        event.preventDefault();
        event.stopImmediatePropagation();
        const [right, down] = [x - press.x, y - press.y];
        if (type === 'pointerup' && (right || down)) tell('move-window', right, down);
        if (type === 'dblclick') tell('double-click-frame');
      },
      { capture: true },
    );
  }
}
