/** The one place for finding music: publishes `window.KavoronSearch`. Ctrl+K opens it from everywhere. */
import './search.css';
import { API, page, provide, wrap } from '../../core/page';
import { onUserChange } from '../../core/session';
import { showSearchButton } from '../../frame/sidebar/sidebar';
import { addHeaderButton } from '../../frame/window/header';
import { iconButton } from '../../ui/controls/icon-button';
import { type ActionCall, handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { closeIcon, searchIcon } from '../../ui/markup/icons';
import { append, html } from '../../ui/markup/markup';
import { isPageBlocked } from '../../ui/overlays/layers';
import { canStream } from '../instant/can-stream';
import { showOptions, startDownloadStrips } from './download-strips';
import { forgetRecent, recentSearches } from './recent-searches';
import { activate, activateText, playTrack } from './search-actions';
import { closeSearch, draw, openSearch, searchFor, select, selectedItem, showTab } from './search-overlay';
import { search, startAsking } from './search-requests';
import { found, TABS, type Tab } from './search-state';

const tabs = Object.keys(TABS) as Tab[];

const hitIndex = ({ element }: ActionCall) => Number(element.closest<HTMLElement>('[data-i]')?.dataset['i']);

function drawFrame(): void {
  append(
    document.body,
    html`<div id="kavSearch" aria-label="Suche">
      <div class="ks-panel">
        <div class="ks-field">
          ${searchIcon}<input class="bare" id="ksInput" data-input="search" placeholder="Titel, Künstler, Album oder Link …" spellcheck="false" autocomplete="off" enterkeyhint="search" role="combobox" aria-expanded="true" aria-controls="ksBody" />
          <button type="button" class="btn small secondary" id="ksSettings" tabindex="-1" data-click="options" title="Download-Einstellungen"><span id="ksOptSum">MP3 · 192</span></button>
          <button type="button" class="ks-close" tabindex="-1" data-click="close" title="Schließen"><kbd>Esc</kbd>${closeIcon}</button>
        </div>
        <div id="ksOpts" hidden><div id="ksOptsIn"></div></div>
        <div id="ksTabs" role="tablist">${Object.entries(TABS).map(
          ([tab, text]) =>
            html`<button type="button" class="chip ${tab}" role="tab" tabindex="-1" data-tab="${tab}" data-click="tab ${tab}">${text}</button>`,
        )}</div>
        <div id="ksBody"></div>
        <div class="heard-only no-i18n" role="status" aria-atomic="false"><p id="ksHeardTab"></p><p id="ksHeardNote"></p></div>
        <div class="ks-foot">
          <div class="ks-prog" id="ksProg" hidden>
            <span class="cut" id="ksProgT"></span><span class="progress" id="ksProgFill"></span>
            <button type="button" class="icon-btn small" id="ksProgX" tabindex="-1" data-click="cancel-download" title="Download abbrechen">✕</button>
          </div>
          <div class="ks-keys" id="ksKeys"><span><kbd>↑</kbd><kbd>↓</kbd>wählen</span><span><kbd>Enter</kbd>abspielen</span><span><kbd>Leertaste</kbd>Hörprobe</span></div>
        </div>
      </div>
    </div>`,
  );
  const root = byId('kavSearch');
  // The keyboard stays in the field, whatever is pressed.
  root.addEventListener('mousedown', (event) => {
    if (event.target !== byId('ksInput')) event.preventDefault();
  });
  root.addEventListener('keydown', onKey);
  handleActions(root, {
    close: closeSearch,
    search: () => {
      byId('ksBody').scrollTop = 0;
      search(byId('ksInput', HTMLInputElement).value);
    },
    tab: ({ argument }) => showTab(argument as Tab),
    activate({ element }) {
      const preview = element.dataset['kind'] === 'track' && element.querySelector<HTMLElement>('.pv-btn');
      if (preview && !canStream()) preview.click();
      else activate(element);
    },
    listen: (call) => void playTrack(hitIndex(call), call.event instanceof MouseEvent && call.event.shiftKey),
    download: (call) => void playTrack(hitIndex(call)),
    artist: ({ element }) => {
      const card = element.closest<HTMLElement>('[data-kind]');
      if (card) activate(card);
    },
    recent: ({ index }) => searchFor(recentSearches()[index] ?? ''),
    forget() {
      forgetRecent();
      draw();
    },
    retry: () => search(found.q),
    options: () => showOptions(byId('ksOpts').hidden === true),
    'cancel-download': () => void API.cancelDownload(),
  });
}

const KEYS: Readonly<Record<string, (event: KeyboardEvent) => unknown>> = {
  ArrowDown: () => select(found.sel + 1),
  ArrowUp: () => select(found.sel - 1),
  Enter() {
    const item = selectedItem();
    if (!item) activateText();
    else if (item.dataset['kind'] || item.dataset['act']) activate(item);
    else item.click();
  },
  Tab({ shiftKey }) {
    const next = tabs.indexOf(found.tab) + (shiftKey ? -1 : 1);
    showTab(tabs.at(next % tabs.length) ?? 'all');
  },
  ' '() {
    const item = selectedItem();
    if (item?.dataset['kind'] !== 'track') return false;
    item.querySelector<HTMLElement>('.pv-btn')?.click();
    return true;
  },
};

function onKey(event: KeyboardEvent): void {
  const { key, target, isComposing } = event;
  if (target !== byId('ksInput') || isComposing || !Object.hasOwn(KEYS, key)) return;
  if (KEYS[key]?.(event) !== false) event.preventDefault();
}

/** Ctrl+K and Ctrl+F, before anything else can take them. */
function onShortcut(event: KeyboardEvent): void {
  const isShortcut = (event.ctrlKey || event.metaKey) && !event.altKey && /^[kf]$/i.test(event.key);
  if (!isShortcut) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  if (found.open) closeSearch();
  else if (!isPageBlocked()) openSearch();
}

export function startSearch(): void {
  drawFrame();
  showSearchButton(html`<span>Suchen</span><kbd>Strg K</kbd>`, 'Suchen & herunterladen (Strg K)');
  addHeaderButton(
    iconButton('headerSearchBtn', 'Suchen', searchIcon, () => openSearch()),
    10,
  );
  startDownloadStrips();
  startAsking(draw);
  onUserChange(() => {
    closeSearch();
    byId('ksInput', HTMLInputElement).value = '';
  });
  window.addEventListener('keydown', onShortcut, true);
  provide(page, {
    handleCompactSearchClick(event) {
      event.preventDefault();
      openSearch();
    },
  });
  // What another app shared would stand in a field that nobody sees.
  const shared = wrap(page, 'onSharedUrl', (text) => {
    shared(text);
    openSearch(text);
  });
  window.KavoronSearch = { open: openSearch, close: closeSearch };
  window.closeKavSearch = closeSearch;
  window.KavoronSearchState = found;
}
