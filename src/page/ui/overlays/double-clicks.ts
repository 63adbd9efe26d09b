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
  window.addEventListener(
    'click',
    (event) => {
      const click = { target: event.target, layer: topmostLayer() };
      if (event.detail > 1 && first && (first.layer !== click.layer || hasGone(first))) {
        event.preventDefault();
        event.stopImmediatePropagation();
      } else first = click;
    },
    { capture: true },
  );
}
