/**
 * The home view's shelves: titled rows of tiles to leaf through. A feature fills its shelf with `showTiles`; an empty
 * shelf takes no room.
 */
import type { TrackName } from '../../../shared/records';
import { t } from '../../core/text';
import { toggleIfCurrent } from '../../player/playback/transport';
import { isPlayingTrack } from '../../player/playback/what-plays';
import { cover, throttledLoadCovers } from '../../ui/lists/covers';
import { type Action, isSecondClick } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { chevronLeftIcon, chevronRightIcon, pauseIcon, playIcon } from '../../ui/markup/icons';
import { html, type Markup, render } from '../../ui/markup/markup';
import { redraw } from '../../ui/markup/redraw';

export const skeletonTiles = html`${Array.from(
  { length: 8 },
  () =>
    html`<div class="tile"><div class="skeleton cover"></div><div class="skeleton"></div><div class="skeleton"></div></div>`,
)}`;

/** They stand in the head of a shelf's section. */
export const shelfArrows = html`<button type="button" class="icon-btn small push" tabindex="-1" data-click="leaf -1" title="Zurückblättern">${chevronLeftIcon}</button>
  <button type="button" class="icon-btn small" tabindex="-1" data-click="leaf 1" title="Weiter">${chevronRightIcon}</button>`;

export function shelf(id: string, title: string): Markup {
  return html`<section id="${id}Section" aria-labelledby="${id}Title" hidden>
    <div class="section-head"><h2 id="${id}Title">${title}</h2>${shelfArrows}</div>
    <div class="shelf" id="${id}"></div>
  </section>`;
}

const playButton = html`<span class="play-btn">${playIcon}</span>`;
/** Lie on the cover of the song that plays. */
export const shelfBars = html`<span class="bars"><i></i><i></i><i></i><i></i></span>`;

/**
 * A song on a shelf; a press on it calls the shelf's action "play" with its index. `buttons` are its own, in place of the
 * picture of one, and come with the class "hp-card".
 */
export function trackTile(
  name: TrackName,
  index: number,
  { title, line, tip = title, buttons }: { title: string; line: string; tip?: string; buttons?: Markup },
): Markup {
  return html`<div class="tile no-i18n ${buttons && 'hp-card'}" role="button" tabindex="-1" data-name="${name}" data-click="play ${index}" data-contextmenu="track-menu" title="${tip}">
    ${cover(name, html`${buttons ?? playButton}${shelfBars}`)}<span class="row-title">${title}</span><span class="row-sub">${line}</span>
  </div>`;
}

/** Features may put rows on a shelf too; several of them stand in a column. */
const ITEM = '.shelf > :is(.tile, .row)';
const tilesOf = (row: Element) => [...row.querySelectorAll<HTMLElement>(':scope > :is(.tile, .row)')];

/** Tab stops once at each shelf. */
function letTabStopAt(tile: HTMLElement | undefined): void {
  if (!tile?.parentElement) return;
  for (const other of tilesOf(tile.parentElement)) other.tabIndex = other === tile ? 0 : -1;
}

/** What a press on a song does, as a picture. */
const PLAY_BUTTON = ':is(.play-btn, .pv-btn, [data-click="fy-play-own"])';

/** Marks the song that plays wherever it stands; a press on it pauses. */
export function markPlaying(region: Element): void {
  for (const tile of region.querySelectorAll<HTMLElement>(':is(.tile, .row)[data-name]')) {
    const plays = isPlayingTrack(tile.dataset['name'] ?? '');
    if (!plays && !tile.classList.contains('playing')) continue;
    tile.classList.toggle('playing', plays);
    const button = tile.querySelector(PLAY_BUTTON);
    if (button) render(button, plays ? pauseIcon : playIcon);
    if (button instanceof HTMLButtonElement) button.title = t(plays ? 'Pause' : 'Abspielen');
  }
}

/** What a press on a song does; the one that is in the player pauses, or goes on. */
export const playUnlessCurrent =
  (play: Action): Action =>
  (call) => {
    const name = call.element.closest<HTMLElement>('[data-name]')?.dataset['name'] ?? '';
    // The second half of a double click would pause what the first has started.
    if (!isSecondClick(call) && !toggleIfCurrent(name)) play(call);
  };

/** Puts markup on a shelf, and leaves the keyboard where it is. */
export function fillShelf(row: HTMLElement, content: Markup): void {
  const focused = tilesOf(row).findIndex((tile) => tile.matches(':focus'));
  redraw(row, content);
  const tiles = tilesOf(row);
  letTabStopAt(tiles[Math.max(0, focused)]);
  if (focused >= 0) tiles[focused]?.focus({ preventScroll: true });
  throttledLoadCovers(row);
  markPlaying(row);
  // It tells again as soon as the shelf is laid out; asking now would cost a layout for each shelf.
  resized.unobserve(row);
  resized.observe(row);
}

/** The shelves on which the pointer is, and what each shows as soon as it has gone. */
const pointed = new Map<string, (() => void) | undefined>();

/** Has a shelf change at once, or when the pointer has left it: a press shall hit the song that it was meant for. */
export function whenUnpointed(id: string, change: () => void): void {
  if (pointed.has(id) && hasTiles(id)) pointed.set(id, change);
  else change();
}

/** Puts tiles on a shelf; without any it hides. */
export function showTiles(id: string, tiles: readonly Markup[]): void {
  // They are newer than what waits.
  if (pointed.has(id)) pointed.set(id, undefined);
  const section = byId(`${id}Section`);
  section.hidden = tiles.length === 0;
  section.classList.remove('waiting');
  fillShelf(byId(id), html`${tiles}`);
}

/** Says in the tiles' place why there are none. */
export function showNote(id: string, note: Markup): void {
  showTiles(id, [html`<div class="shelf-note">${note}</div>`]);
}

/** How long songs wait for what may come above them. */
const PATIENCE = 1500;

export function markWaiting(section: HTMLElement): void {
  section.classList.add('waiting');
  setTimeout(() => section.classList.remove('waiting'), PATIENCE);
}

/** Has a shelf that is about to load hold its place. */
export function showWaiting(id: string): void {
  showTiles(id, [skeletonTiles]);
  markWaiting(byId(`${id}Section`));
}

/** Whether a shelf shows anything that a failed request should leave alone. */
export const hasTiles = (id: string) => document.querySelector(`#${id} > .tile[data-click]`) !== null;

/**
 * A shelf that shows whole needs no arrows, and at its end one of them rests. All are measured before the first changes,
 * which would cost each of the others a layout.
 */
function markEnds(rows: readonly Element[]): void {
  const ends = rows
    .filter(({ clientWidth }) => clientWidth > 0)
    .map((row) => {
      const { scrollLeft, scrollWidth, clientWidth } = row;
      return { row, rests: [scrollLeft < 1, scrollLeft + clientWidth > scrollWidth - 2] };
    });
  for (const { row, rests } of ends) {
    const arrows = row.parentElement?.querySelectorAll<HTMLButtonElement>('[data-click^="leaf"]') ?? [];
    for (const [index, arrow] of [...arrows].entries()) {
      arrow.disabled = rests[index] === true;
      arrow.hidden = !rests.includes(false);
    }
  }
}

const resized = new ResizeObserver((entries) => markEnds(entries.map(({ target }) => target)));

/** Has a shelf's arrows follow how far it is scrolled. */
export function watchEnds(row: Element): void {
  row.addEventListener('scroll', () => markEnds([row]), { passive: true });
  resized.observe(row);
}

export function leaf(arrow: HTMLElement, direction: number): void {
  const row = arrow.closest('section')?.querySelector('.shelf');
  row?.scrollBy({ left: direction * row.clientWidth * 0.85, behavior: 'smooth' });
}

/** How many rows stand in a column of a shelf of rows. */
const COLUMN = 4;

/** The arrow keys go along a shelf, and to the tile below or above on the next one. */
function nextTile(tile: HTMLElement, key: string, view: HTMLElement): Element | null | undefined {
  const row = tile.parentElement;
  if (tile.matches('.row')) {
    const items = row ? tilesOf(row) : [];
    const index = items.indexOf(tile);
    if (key === 'ArrowLeft') return items[index - COLUMN] ?? null;
    if (key === 'ArrowRight') return items[index + COLUMN] ?? null;
    if (key === 'ArrowUp' && index % COLUMN > 0) return tile.previousElementSibling;
    if (key === 'ArrowDown' && index % COLUMN < COLUMN - 1 && tile.nextElementSibling)
      return tile.nextElementSibling;
  }
  if (key === 'ArrowLeft') return tile.previousElementSibling;
  if (key === 'ArrowRight') return tile.nextElementSibling;
  if (key === 'Home') return row?.firstElementChild;
  if (key === 'End') return row?.lastElementChild;
  const step = { ArrowUp: -1, ArrowDown: 1 }[key];
  if (!step || !row) return undefined;
  const rows = [...view.querySelectorAll('section:not([hidden]) > .shelf:has(> [tabindex])')];
  const next = rows[rows.indexOf(row) + step];
  const middle = tile.getBoundingClientRect().left + tile.offsetWidth / 2;
  return next && tilesOf(next).find((other) => other.getBoundingClientRect().right > middle);
}

export function startShelves(view: HTMLElement): void {
  view.addEventListener('focusin', ({ target }) => {
    if (target instanceof HTMLElement && target.matches(ITEM)) letTabStopAt(target);
  });
  view.addEventListener('keydown', (event) => {
    const { target, key } = event;
    if (!(target instanceof HTMLElement) || !target.matches(ITEM)) return;
    if (event.altKey || event.ctrlKey || event.metaKey || event.shiftKey) return;
    const next = nextTile(target, key, view);
    if (key === 'Enter' || key === ' ') target.click();
    else if (next instanceof HTMLElement) {
      next.focus({ preventScroll: true });
      next.scrollIntoView({ block: 'nearest', inline: 'nearest', behavior: 'smooth' });
    } else if (next === undefined) return;
    event.preventDefault();
  });
  for (const row of view.querySelectorAll('.shelf')) {
    watchEnds(row);
    row.addEventListener('pointerenter', () => pointed.set(row.id, undefined));
    row.addEventListener('pointerleave', () => {
      const change = pointed.get(row.id);
      pointed.delete(row.id);
      change?.();
    });
  }
}
