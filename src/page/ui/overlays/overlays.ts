/**
 * Overlays: what covers the page for a while, as a box in its middle or as a whole screen. They all lie on one level,
 * the later one above; menus, dialogs and notices stay above them.
 *
 *     const box = create(html`<div class="modal" aria-label="Name"><div class="modal-box"><input />…</div></div>`);
 *     const close = openOverlay(box, () => close(), { focus: box.querySelector('input') });
 */
import { type LayerOptions, openLayer } from './layers';

export interface OverlayOptions extends Pick<LayerOptions, 'focus' | 'blocksPage'> {
  /** A click beside the box doesn't close it: there is nothing beside it, or it waits for an answer. */
  fillsWindow?: boolean;
}

/** The time in which one that leaves the document fades out. */
const FADE = 260;
const LEAVING = 'leaving';

/** From below. */
const open: HTMLElement[] = [];
/** What closes whole screens. A box in the middle may hold what the user has begun to write. */
const screens = new Map<HTMLElement, () => void>();

/**
 * Shows an element above the page, by its class "show", until the returned function is called; one that isn't in the
 * document is there only meanwhile. Escape and a click beside the box call `close`, which may ask first; with null only
 * the overlay's own buttons close it.
 */
export function openOverlay(
  element: HTMLElement,
  close: (() => void) | null,
  { fillsWindow = false, ...options }: OverlayOptions = {},
): () => void {
  // What fades out may be the former one of the same kind, with the same ids.
  for (const former of document.querySelectorAll(`.${LEAVING}`)) former.remove();
  const comesAndGoes = !element.isConnected;
  if (comesAndGoes) document.body.append(element);
  element.role = 'dialog';
  element.ariaModal = 'true';
  element.classList.remove(LEAVING);
  element.classList.add('show');
  open.push(element);
  for (const [place, { style }] of open.entries()) style.zIndex = `calc(var(--z-overlay) + ${place})`;
  const leaveLayer = openLayer(close, { level: 'overlay', element, ...options });
  const ended = new AbortController();
  if (close && !fillsWindow) closeByClickBeside(element, close, ended.signal);
  if (close && fillsWindow && !element.matches('.modal')) screens.set(element, close);

  return () => {
    if (ended.signal.aborted) return;
    ended.abort();
    open.splice(open.indexOf(element), 1);
    screens.delete(element);
    element.classList.remove('show');
    leaveLayer();
    if (!comesAndGoes) return;
    element.classList.add(LEAVING);
    setTimeout(() => element.classList.contains(LEAVING) && element.remove(), FADE);
  };
}

/** Closes whole screens, as Escape would: the page behind them has something to show. */
export function closeScreens(): void {
  for (const close of [...screens.values()].reverse()) close();
}

/** A press that began in the box, as when somebody selects its text, may end beside it. */
function closeByClickBeside(element: HTMLElement, close: () => void, signal: AbortSignal): void {
  let pressed: EventTarget | null = null;
  element.addEventListener('pointerdown', ({ target }) => (pressed = target), { signal });
  element.addEventListener(
    'click',
    ({ target }) => {
      if (target === element && pressed === element) close();
    },
    { signal },
  );
}
