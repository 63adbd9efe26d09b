/**
 * Many people click everything twice. A double click is meant for what lay under the pointer at first: once that has made
 * room for something else, the next click does nothing there.
 */

interface Click {
  target: EventTarget | null;
  /** What lay above the page. */
  layer: unknown;
}

const hasGone = ({ target }: Click) =>
  target instanceof Element && target.isConnected && !(target.closest('button') ?? target).checkVisibility();

export function keepDoubleClicksTogether(topmostLayer: () => unknown): void {
  let first: Click | undefined;
  const isForSomethingElse = ({ detail }: MouseEvent) =>
    detail > 1 && first !== undefined && (first.layer !== topmostLayer() || hasGone(first));

  // A press would take the keyboard from the field that has just come.
  window.addEventListener(
    'mousedown',
    (event) => {
      if (isForSomethingElse(event)) event.preventDefault();
    },
    { capture: true },
  );
  window.addEventListener(
    'click',
    (event) => {
      if (isForSomethingElse(event)) {
        event.preventDefault();
        event.stopImmediatePropagation();
      } else first = { target: event.target, layer: topmostLayer() };
    },
    { capture: true },
  );
}
