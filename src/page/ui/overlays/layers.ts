/**
 * What lies above the page, from below. Escape and the Android back button close the topmost layer, and one that closes
 * gives the keyboard back to where it was. While a layer holds the keyboard or covers the page, Tab stays in the topmost
 * one.
 */
import { stepWithin } from './tab-steps';

/** From below, with whether such a layer holds the keyboard. Of two on one level the later one lies above. */
const LEVELS = {
  /** Fills the window like a view, as the fullscreen player does. */
  page: false,
  panel: false,
  overlay: true,
  menu: false,
  /** Beside it the window's own buttons stay within reach. */
  signIn: false,
  dialog: true,
  tour: true,
};
type Level = keyof typeof LEVELS;
const rankOf = (level: Level) => Object.keys(LEVELS).indexOf(level);

export interface LayerOptions {
  /** Without one the layer lies on top, whatever is there. */
  level?: Level;
  /** What shows; it gets the keyboard. */
  element?: HTMLElement;
  /** What gets the keyboard in place of the whole element. */
  focus?: HTMLElement | null | undefined;
  /** Whether the page's own keys rest, Ctrl+K among them; by default while the layer holds the keyboard. */
  blocksPage?: boolean;
}

interface Layer {
  close: (() => void) | null;
  rank: number;
  element: HTMLElement | undefined;
  holdsKeyboard: boolean;
  blocksPage: boolean;
  /** Where the keyboard was before: an element, and those around it in case it is gone by then. */
  before: Element[];
}

function pathOf(element: Element | null): Element[] {
  return element ? [element, ...pathOf(element.parentElement)] : [];
}

const layers: Layer[] = [];

/** Only the topmost one's own head may move the window: see `--drag` in `style/frame.css`. */
function markTopmost(): void {
  const top = layers.findLast(({ element }) => element);
  for (const layer of layers) if (layer.element) layer.element.dataset['layer'] = layer === top ? 'top' : '';
}

/**
 * Registers a layer that shows already, since nothing else can take the keyboard; call the returned function when it has
 * closed. `close` is what Escape calls; null means that only the layer's own buttons close it.
 */
export function openLayer(
  close: (() => void) | null,
  { level, element, focus, blocksPage }: LayerOptions = {},
): () => void {
  if (level && level !== 'menu') closeMenus();
  const rank = level ? rankOf(level) : (layers.at(-1)?.rank ?? 0);
  const holdsKeyboard = level !== undefined && LEVELS[level];
  const before = pathOf(document.activeElement);
  const layer = { close, rank, element, holdsKeyboard, blocksPage: blocksPage ?? holdsKeyboard, before };
  const place = layers.findLastIndex((other) => other.rank <= rank) + 1;
  const above = layers.slice(place).find((other) => other.element);
  layers.splice(place, 0, layer);

  if (element) {
    markTopmost();
    element.tabIndex = -1;
    if (above) {
      // The keyboard comes here only when what lies above has closed.
      layer.before = above.before;
      above.before = pathOf(focus ?? element);
    } else moveFocus([focus ?? element]);
  }
  return () => leave(layer);
}

/** A menu belongs to what was there when it opened. */
function closeMenus(): void {
  for (const { rank, close } of [...layers]) if (rank === rankOf('menu')) close?.();
}

/** Closes what fills the window like a view. */
export function closePages(): void {
  for (const { rank, element, close } of layers.toReversed()) {
    if (element && rank === rankOf('page')) close?.();
  }
}

function leave(layer: Layer): void {
  const place = layers.indexOf(layer);
  if (place < 0) return;
  layers.splice(place, 1);
  const { element, before } = layer;
  if (!element) return;
  delete element.dataset['layer'];
  markTopmost();
  const { activeElement } = document;
  const heir = layers.slice(place).find((above) => above.before.includes(element));
  if (heir) heir.before = before;
  else if (activeElement === document.body || element.contains(activeElement)) {
    // What fades out would go on hearing the keys.
    if (activeElement instanceof HTMLElement) activeElement.blur();
    moveFocus(before);
  }
}

const topmostElement = () => layers.findLast(({ element }) => element)?.element;

/** What the keyboard doesn't leave. */
function heldRegion(): HTMLElement | undefined {
  return layers.some(({ holdsKeyboard }) => holdsKeyboard) ? topmostElement() : undefined;
}

/** A panel in the window's middle lies above what Tab would lead to; one at an edge stands beside it. */
function coversPage({ rank, element }: Layer): boolean {
  if (!element || rank !== rankOf('panel')) return false;
  const { left, right, top, bottom } = element.getBoundingClientRect();
  const [x, y] = [window.innerWidth / 2, window.innerHeight / 2];
  return left < x && x < right && top < y && y < bottom;
}

/** What Tab doesn't leave: around a panel the page can still be clicked, and a field there keeps the keyboard. */
const tabRegion = () => (layers.some(coversPage) ? topmostElement() : heldRegion());

/** Gives the keyboard to the first of them that can take it. */
function moveFocus(targets: readonly Element[]): void {
  const former = document.activeElement;
  for (const target of targets) {
    if (target instanceof HTMLElement) target.focus({ preventScroll: true });
    if (document.activeElement !== former) break;
  }
  keepFocus();
}

/** Brings the keyboard back, also from where code behind the layer has put it. */
function keepFocus(): void {
  const region = heldRegion();
  if (region && !region.contains(document.activeElement)) region.focus({ preventScroll: true });
}

/** Whether the page's own keys rest, since something lies above it that has to be answered or left first. */
export const isPageBlocked = (): boolean => layers.some(({ blocksPage }) => blocksPage);

/** Says whether there was a layer that can be closed from outside. */
export function closeTopmostLayer(): boolean {
  const close = layers.at(-1)?.close;
  close?.();
  return Boolean(close);
}

/** An open list of choices takes Escape for itself. */
const isInOpenList = ({ target }: Event): boolean =>
  target instanceof Element && CSS.supports('selector(:open)') && target.closest('select:open') !== null;

export function startLayers(): void {
  document.addEventListener('keydown', (event) => {
    // The page's shortcuts, which listen here too, are meant for what lies behind.
    if (isPageBlocked()) event.stopImmediatePropagation();
    if (event.defaultPrevented) return;
    if (event.key === 'Escape' && layers.length > 0 && !isInOpenList(event)) {
      event.preventDefault();
      closeTopmostLayer();
    } else if (event.key === 'Tab') {
      const region = tabRegion();
      if (region) stepWithin(region, event);
    }
  });
  document.addEventListener('focusin', keepFocus);
}
