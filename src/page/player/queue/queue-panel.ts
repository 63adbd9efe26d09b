/**
 * The queue panel: a few rows before the track that plays, and as many after it as somebody has scrolled to. A row that
 * stays is moved, not drawn anew, so a change costs the same in a queue of any length.
 */
import './queue-panel.css';
import { assign } from '../../../shared/assign';
import { clamp } from '../../../shared/clamp';
import type { TrackName } from '../../../shared/records';
import { haptic } from '../../core/haptic';
import { API, page, provide, state, wrap } from '../../core/page';
import { onUserChange } from '../../core/session';
import { grouped, t, tf } from '../../core/text';
import { addTopBarButton } from '../../frame/top-bar/top-bar';
import { iconButton } from '../../ui/controls/icon-button';
import { throttledLoadCovers } from '../../ui/lists/covers';
import { walkWithKeys } from '../../ui/lists/list-keys';
import { startRowDrag } from '../../ui/lists/row-drag';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { closeIcon, queueIcon } from '../../ui/markup/icons';
import { html, render } from '../../ui/markup/markup';
import { showPanel } from '../../ui/overlays/panels';
import { servedSource } from '../playback/sources';
import { playFrom, togglePlay } from '../playback/transport';
import { onPlayingChange } from '../playback/what-plays';
import { moveInQueue, removeFromQueue } from './change-queue';
import { createRow, indexOfRow, placeRow } from './queue-row';

declare module '../../core/page' {
  interface PageOperations {
    renderQueuePanel(): void;
  }
}

const ROWS_BEFORE = 3;
const ROWS_AFTER = 60;
const MORE_ROWS = 100;
/** In the document at the same time. */
const MOST_ROWS = 240;
/** Pixels from row to row, and between them. */
const PITCH = 54;
const GAP = 6;
/** The distance at which rows are put into the document. */
const NEAR = '2000px';

/** Whether the panel floats above the narrow layout. */
let isPopupOpen = false;
/** How many entries after the current one are drawn. */
let rowsAfter = ROWS_AFTER;
/** The drawn rows by track; those of a track that stands in the queue twice are told apart by a number. */
let rows = new Map<string, HTMLElement>();
/** Ends the drag of a row that was just dropped. */
let letGoOfRows: (() => void) | undefined;

const element = (name: string, properties: object) => assign(document.createElement(name), properties);
const headings = {
  played: element('h3', { className: 'q-sec label' }),
  current: element('h3', { className: 'q-sec label' }),
  next: element('h3', { className: 'q-sec label' }),
};
const marker = element('p', { className: 'q-more muted small', id: 'qMore' });
const spaces = {
  before: element('div', { className: 'q-space' }),
  after: element('div', { className: 'q-space' }),
};

/** The part of the rows from `first` to `end` that is in the document: the rows around the visible ones. */
function nearRows(list: HTMLElement, first: number, end: number): [from: number, to: number] {
  if (end - first <= MOST_ROWS) return [first, end];
  const middle = first + Math.round((list.scrollTop + list.clientHeight / 2) / PITCH);
  const from = Math.min(end - MOST_ROWS, Math.max(first, middle - MOST_ROWS / 2));
  return [from, from + MOST_ROWS];
}

/** The space of rows that aren't in the document, as a list of one element or none. */
function spaceOf(space: HTMLElement, count: number): HTMLElement[] {
  space.style.height = `${count * PITCH - GAP}px`;
  return count > 0 ? [space] : [];
}

/** Puts the elements in this order, and touches only those that stand elsewhere. */
function arrange(list: Element, wanted: readonly Element[]): void {
  const staying = new Set(wanted);
  for (const child of [...list.children]) if (!staying.has(child)) child.remove();
  let next = list.firstElementChild;
  for (const element of wanted) {
    if (element === next) next = next.nextElementSibling;
    else list.insertBefore(element, next);
  }
}

/** What is moved or taken away loses the keyboard: it stays at its entry, or else at the one that stands there now. */
function keepKeyboard(list: Element, change: () => void): void {
  const former = list.querySelector<HTMLElement>(':focus-visible');
  const row = former?.closest<HTMLElement>('.qrow');
  const index = indexOfRow(row);
  change();
  if (!row || former === document.activeElement) return;
  const heir = row.isConnected ? row : nearestRow(index);
  // Its buttons show only while it has the keyboard.
  heir?.focus({ preventScroll: true });
  if (former?.matches('.qrow-btn')) heir?.querySelector<HTMLElement>('.qrow-btn')?.focus();
}

/** Whether a station, a jam or the like plays in its place. */
const isWaiting = () => servedSource()?.now !== undefined;

function drawCurrentHeading(): void {
  const plays = state.lastKnownPlaying && !isWaiting();
  headings.current.textContent = t(plays ? 'Jetzt läuft' : 'Pausiert');
}

async function playRow(index: number): Promise<void> {
  if (index !== state.currentIndex || isWaiting()) return playFrom(index);
  // The second half of a double click doesn't silence what the first one has started.
  const { playing } = await API.playerState();
  if (!playing) await togglePlay();
}

function renderQueuePanel(): void {
  const { currentQueue: queue, currentIndex } = state;
  const list = byId('queueList');
  letGoOfRows?.();
  letGoOfRows = undefined;
  byId('queuePanel').classList.toggle('queue-empty', queue.length === 0);
  syncQueueGapFill();
  if (queue.length === 0) {
    rows.clear();
    render(list, html`<div class="empty">${queueIcon}<p>${t('Keine Warteschlange')}</p></div>`);
    return;
  }
  const first = Math.max(0, currentIndex - ROWS_BEFORE);
  const end = Math.min(queue.length, currentIndex + 1 + rowsAfter);
  const [from, to] = nearRows(list, first, end);
  const drawn = new Map<string, HTMLElement>();
  const fresh: HTMLElement[] = [];
  const wanted: Element[] = spaceOf(spaces.before, from - first);
  const copies = new Map<TrackName, number>();
  if (from < currentIndex) wanted.push(headings.played);
  for (let index = from; index < to; index++) {
    const name = queue[index] ?? '';
    const copy = (copies.get(name) ?? 0) + 1;
    copies.set(name, copy);
    const key = `${copy} ${name}`;
    let row = rows.get(key);
    if (!row) {
      row = createRow(name);
      fresh.push(row);
    }
    placeRow(row, index);
    drawn.set(key, row);
    if (index === currentIndex) wanted.push(headings.current);
    if (index === currentIndex + 1) wanted.push(headings.next);
    wanted.push(row);
  }
  rows = drawn;

  headings.played.textContent = t('Zuletzt gespielt');
  drawCurrentHeading();
  headings.next.textContent = tf('Als Nächstes · {0}', queue.length - currentIndex - 1);
  marker.textContent = `+ ${grouped(queue.length - end)} …`;
  wanted.push(...spaceOf(spaces.after, end - to));
  if (end < queue.length) wanted.push(marker);
  keepKeyboard(list, () => arrange(list, wanted));
  for (const row of fresh) throttledLoadCovers(row);
}

/** Draws anew when the element comes into view; watched anew each time, since the next one may follow in a frame. */
function drawWhenSeen(place: HTMLElement, options: IntersectionObserverInit, prepare = () => {}): void {
  const observer = new IntersectionObserver((entries) => {
    if (!entries.at(-1)?.isIntersecting) return;
    prepare();
    page.renderQueuePanel();
    observer.unobserve(place);
    observer.observe(place);
  }, options);
  observer.observe(place);
}

/** The main area takes the space of a docked panel that is hidden. */
function syncQueueGapFill(): void {
  const { classList } = byId('queuePanel');
  const hidden = classList.contains('desktop-hidden') || classList.contains('queue-empty');
  document.body.classList.toggle('queue-collapsed', hidden);
  for (const button of document.querySelectorAll('#dtbQueueBtn, .fs-queue-toggle')) {
    button.classList.toggle('on', !hidden);
    button.ariaExpanded = String(!hidden);
  }
}

/** The program's own window is always wide enough, and a browser's may be. */
const isDocked = () => Boolean(window.DesktopBridge) || matchMedia('(width >= 900px)').matches;

function showPopup(open: boolean): void {
  isPopupOpen = open;
  showPanel(byId('queuePanel'), open, toggleQueuePanel);
}

/** Folds the panel that is docked in the wide layout away, or back. */
function toggleDesktopQueue(): void {
  haptic();
  const { classList } = byId('queuePanel');
  // An empty queue never shows, so this asks to see it, and not to hide the next one.
  if (state.currentQueue.length === 0) {
    classList.remove('desktop-hidden');
    page.showToast(t('Die Warteschlange ist noch leer'));
  } else classList.toggle('desktop-hidden');
  syncQueueGapFill();
}

/** Opens or closes the panel that floats in the narrow layout. */
function toggleQueuePanel(): void {
  haptic();
  showPopup(!isPopupOpen);
  if (isPopupOpen) page.renderQueuePanel();
}

export function toggleQueueFromFullscreen(): void {
  if (isDocked()) toggleDesktopQueue();
  else toggleQueuePanel();
}

provide(page, { renderQueuePanel });

/** The drawn row at the index, or the one nearest to it. */
function nearestRow(index: number): HTMLElement | undefined {
  const drawn = [...rows.values()];
  const position = index - indexOfRow(drawn[0]);
  return drawn[clamp(position, 0, drawn.length - 1)];
}

function dragRow(list: HTMLElement, press: PointerEvent, from: number): void {
  const drawn = [...rows.values()];
  const first = indexOfRow(drawn[0]);
  const tops = drawn.map(({ offsetTop }) => offsetTop);
  const sortable = {
    container: list,
    scroller: list,
    first,
    last: first + drawn.length - 1,
    topOf: (index: number) => tops[index - first] ?? 0,
    rowAt: (index: number) => drawn[index - first],
  };
  startRowDrag(sortable, press, from, (to, letGo) => {
    letGoOfRows = letGo;
    haptic(12);
    // The queue may have changed meanwhile.
    if (to !== from && indexOfRow(drawn[from - first]) === from) void moveInQueue(from, to);
    else page.renderQueuePanel();
  });
}

/** Delete removes the entry, Alt and an arrow key move it. */
function onRowKey(event: KeyboardEvent, index: number): void {
  const step = { ArrowUp: -1, ArrowDown: 1 }[event.key];
  if (event.key === 'Delete') void removeFromQueue(index);
  else if (step && event.altKey) void moveInQueue(index, index + step);
  else return;
  event.preventDefault();
  nearestRow(index + (event.key === 'Delete' ? 0 : (step ?? 0)))?.focus();
}

export function startQueuePanel(): void {
  const panel = byId('queuePanel');
  panel.ariaLabel = t('Warteschlange');
  render(
    panel,
    html`<div class="panel-head">
        <h2>Warteschlange</h2>
        <button type="button" class="icon-btn small push" data-click="close" title="Schließen">${closeIcon}</button>
      </div><div class="panel-body" id="queueList"></div>`,
  );
  handleActions(panel, {
    close() {
      if (isPopupOpen) return toggleQueuePanel();
      toggleDesktopQueue();
      // The keyboard goes to what brings the panel back, the last of these that shows: a narrow top bar has it in its menu.
      for (const button of ['#dtbMoreBtn', '#dtbQueueBtn', '.fs-queue-toggle']) {
        document.querySelector<HTMLElement>(button)?.focus();
      }
    },
  });
  const list = byId('queueList');
  handleActions(list, {
    jump: ({ element }) => void playRow(indexOfRow(element)),
    remove: ({ element }) => void removeFromQueue(indexOfRow(element)),
    drag({ event, element }) {
      if (event instanceof PointerEvent) dragRow(list, event, indexOfRow(element));
    },
    key({ event, element }) {
      if (event instanceof KeyboardEvent) onRowKey(event, indexOfRow(element));
    },
    // A press on the handle isn't meant for the row.
    stay: () => {},
  });
  walkWithKeys(
    list,
    { show: () => {}, reach: nearestRow, indexOf: indexOfRow },
    () => state.currentQueue.length,
  );
  drawWhenSeen(marker, {}, () => {
    rowsAfter += MORE_ROWS;
  });
  for (const space of Object.values(spaces)) drawWhenSeen(space, { scrollMargin: NEAR });

  addTopBarButton(iconButton('dtbQueueBtn', 'Warteschlange', queueIcon, toggleDesktopQueue), {
    place: 60,
    priority: 1,
  });
  const beneath = wrap(page, 'closePlayerViews', () => {
    beneath();
    showPopup(false);
  });
  onUserChange(() => page.renderQueuePanel());
  onPlayingChange(drawCurrentHeading);
  page.renderQueuePanel();
}
