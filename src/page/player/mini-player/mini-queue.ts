/** The mini-player's list of what comes next, whose entries have a menu, and of what was played. */
import type { MiniControlCommand, TrackName } from '../../../shared/records';
import { splitArtistTitle } from '../../../shared/track-name';
import { keepOverRestart } from '../../core/restart';
import { isolated } from '../../core/text';
import { setPressed } from '../../ui/controls/pressed';
import { createGrowingList, type GrowingList } from '../../ui/lists/growing-list';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { closeIcon, moreIcon, nextIcon, playIcon } from '../../ui/markup/icons';
import { html, render } from '../../ui/markup/markup';
import { type OpenMenu, openMenu } from '../../ui/overlays/menu';
import { recentPlays } from '../now-playing/now-playing';
import { miniSyncData } from './mini-progress';

type Tab = 'next' | 'history';
let tab: Tab = 'next';
const TAB_KEY = 'kavoron_mini_tab';
let names: readonly TrackName[] = [];
/** The first entry's place in the main window's queue. */
let first = 0;
let list: GrowingList | undefined;

const EMPTY: Readonly<Record<Tab, string>> = {
  next: 'Keine weiteren Titel in der Warteschlange',
  history: 'Noch kein Verlauf',
};

function rowOf(index: number) {
  const { artist, title } = splitArtistTitle(names[index]);
  return html`
    <div class="mp-row" tabindex="-1">
      <span class="cut no-i18n"><b>${isolated(title)}</b>${artist && ` – ${isolated(artist)}`}</span>${
        tab === 'next' &&
        html`<button type="button" class="icon-btn small" tabindex="-1" data-click="menu ${first + index}" title="Weitere Optionen">${moreIcon}</button>`
      }
    </div>`;
}

export function renderMiniQueue(): void {
  if (!byId('miniPlayerBar').classList.contains('mp-show-queue')) return;
  const { queue = [], queueIndex = -1 } = miniSyncData ?? {};
  first = queueIndex >= 0 ? queueIndex + 1 : 0;
  names = tab === 'next' ? queue.slice(first) : recentPlays();
  // The queue may have changed beneath the open menu.
  if (queue[menuIndex] !== menuName) open?.close();
  const empty = byId('mpQueueEmpty');
  empty.textContent = EMPTY[tab];
  empty.hidden = names.length > 0;
  list?.show(names.length);
}

function setMiniQueueTab(chosen: Tab): void {
  tab = chosen;
  setPressed(byId('mpTabNext'), tab === 'next');
  setPressed(byId('mpTabHistory'), tab === 'history');
  renderMiniQueue();
}

let open: OpenMenu | undefined;
let menuIndex = -1;
let menuName: TrackName | undefined;
const GAP = 4;

/** Below the button or, where there is no room, above it. */
function openRowMenu(button: HTMLElement, index: number): void {
  const menu = byId('mpQueueRowMenu');
  const { right, top, bottom } = button.getBoundingClientRect();
  const fitsBelow = bottom + GAP + menu.offsetHeight + 8 <= window.innerHeight;
  menuIndex = index;
  menuName = names[index - first];
  open = openMenu(menu, right - menu.offsetWidth, fitsBelow ? bottom + GAP : top - menu.offsetHeight - GAP);
}

const askFor = (type: Extract<MiniControlCommand, { index: number }>['type']) => () =>
  window.DesktopBridge?.sendMiniControl({ type, index: menuIndex });

export function startMiniQueue(): void {
  render(
    byId('mpQueueInner'),
    html`
      <div class="tabs">
        <button type="button" class="chip" id="mpTabNext" data-click="next">Nächster Titel</button>
        <button type="button" class="chip" id="mpTabHistory" data-click="history">Verlauf</button>
      </div>
      <p class="lyrics-empty" id="mpQueueEmpty"></p>
      <div id="mpQueueList"></div>`,
  );
  const menu = byId('mpQueueRowMenu');
  render(
    menu,
    html`
      <button type="button" class="menu-item" data-click="next">${nextIcon}Als nächstes abspielen</button>
      <button type="button" class="menu-item" data-click="play">${playIcon}Jetzt abspielen</button>
      <button type="button" class="menu-item" data-click="remove">${closeIcon}Aus Warteschlange entfernen</button>`,
  );
  list = createGrowingList(byId('mpQueueList'), rowOf);
  handleActions(byId('mpQueueInner'), {
    next: () => setMiniQueueTab('next'),
    history: () => setMiniQueueTab('history'),
    menu: ({ element, index }) => openRowMenu(element, index),
  });
  handleActions(menu, {
    next: askFor('moveToNext'),
    play: askFor('playIndex'),
    remove: askFor('removeFromQueue'),
  });
  setMiniQueueTab((keepOverRestart(TAB_KEY, () => tab) as Tab | null) ?? tab);
}
