/** What lies on top of the page (menus, panels, dialogs, full-screen views): the topmost open one gets Escape. */

const layers: (() => void)[] = [];

/** Registers an open layer by what closes it; call the returned function when it has closed. */
export function openLayer(close: () => void): () => void {
  // A function of its own, so that the same `close` can be open twice.
  const layer = () => close();
  layers.push(layer);
  return () => {
    const index = layers.indexOf(layer);
    if (index >= 0) layers.splice(index, 1);
  };
}

export function startLayers(): void {
  document.addEventListener('keydown', (event) => {
    const topmost = layers.at(-1);
    if (event.key !== 'Escape' || event.defaultPrevented || !topmost) return;
    event.preventDefault();
    topmost();
  });
}
