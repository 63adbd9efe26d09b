/** Opens menus at a point. A press elsewhere, Escape, Tab or an entry closes the menu; arrow keys walk through it. */
import { openLayer } from './layers';
import { closeByPressOutside } from './press-outside';

const MARGIN = 8;

export interface OpenMenu {
  close(): void;
}

const openMenus = new WeakMap<HTMLElement, OpenMenu>();

const within = (wanted: number, size: number, room: number) =>
  Math.max(MARGIN, Math.min(wanted, room - size - MARGIN));

/** A key presses at no point; its menu belongs below what has the keyboard. */
function placeOf(x: number, y: number): [x: number, y: number] {
  const { left, bottom } = document.activeElement?.getBoundingClientRect() ?? new DOMRect();
  return x === 0 && y === 0 ? [left, bottom] : [x, y];
}

/**
 * `menu` has the class "menu" and holds buttons; it keeps inside the window. A press on one of the `openers` opens it anew
 * somewhere else.
 */
export function openMenu(
  menu: HTMLElement,
  x: number,
  y: number,
  onClose: () => void = () => {},
  ...openers: HTMLElement[]
): OpenMenu {
  openMenus.get(menu)?.close();
  const [left, top] = placeOf(x, y);
  menu.style.left = `${within(left, menu.offsetWidth, window.innerWidth)}px`;
  menu.style.top = `${within(top, menu.offsetHeight, window.innerHeight)}px`;
  menu.classList.add('show');

  const ended = new AbortController();
  const { signal } = ended;
  const open: OpenMenu = {
    close() {
      if (signal.aborted) return;
      ended.abort();
      menu.classList.remove('show');
      leaveLayer();
      onClose();
    },
  };
  const leaveLayer = openLayer(open.close, { level: 'menu', element: menu, focus: entriesOf(menu)[0] });
  openMenus.set(menu, open);

  closeByPressOutside(menu, open.close, signal, ...openers);
  // What it belongs to moves, and it may end up outside.
  window.addEventListener('resize', open.close, { signal });
  menu.addEventListener(
    'click',
    ({ target }) => {
      if (target instanceof Element && target.closest('button')) open.close();
    },
    { signal },
  );
  const onKey = (event: KeyboardEvent) => {
    if (event.key !== 'Tab') return walkMenu(menu, event);
    // It would lead out of the menu, to nowhere near what that belongs to.
    event.preventDefault();
    open.close();
  };
  menu.addEventListener('keydown', onKey, { signal });
  return open;
}

const entriesOf = (menu: HTMLElement) =>
  [...menu.querySelectorAll('button')].filter((entry) => !entry.disabled && entry.offsetParent !== null);

export function walkMenu(menu: HTMLElement, event: KeyboardEvent): void {
  const entries = entriesOf(menu);
  const current = entries.findIndex((entry) => entry.matches(':focus'));
  const next = { ArrowDown: current + 1, ArrowUp: current - 1, Home: 0, End: -1 }[event.key];
  if (next === undefined) return;
  event.preventDefault();
  entries.at(next % entries.length)?.focus();
}
