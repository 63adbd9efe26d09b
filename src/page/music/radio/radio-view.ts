/** The radio's view: the search for stations, the user's own ones, and the community's. */
import './radio.css';
import { onUserChange } from '../../core/session';
import { t } from '../../core/text';
import { viewHero } from '../../frame/preview-tiles/hero-card';
import { addTab } from '../../frame/views/views';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { radioIcon } from '../../ui/markup/icons';
import { html, render } from '../../ui/markup/markup';
import { loadCommunity, startCommunityList } from './community-list';
import { loadFavorites, startFavorites } from './favorite-stations';
import {
  drawHits,
  loadFirstStations,
  searchRadioByState,
  searchRadioStations,
  startStationSearch,
} from './station-search';

/** Also what the server is asked for, whatever language the buttons show. */
const GENRES = ['Pop', 'Rock', 'Techno', 'Hardstyle', 'Hip-Hop', 'Schlager', '80er', 'Chillout', 'News'];

/** The server knows them by these names. */
const FEDERAL_STATES = [
  'Baden-Württemberg',
  'Bayern',
  'Berlin',
  'Brandenburg',
  'Bremen',
  'Hamburg',
  'Hessen',
  'Mecklenburg-Vorpommern',
  'Niedersachsen',
  'Nordrhein-Westfalen',
  'Rheinland-Pfalz',
  'Saarland',
  'Sachsen',
  'Sachsen-Anhalt',
  'Schleswig-Holstein',
  'Thüringen',
];

const TABS = [
  { name: 'search', text: 'Suchen', panel: 'radioTabSearch' },
  { name: 'favorites', text: 'Meine Sender', panel: 'radioTabFavorites', load: loadFavorites },
  { name: 'community', text: 'Community-Radio', panel: 'radioTabCommunity', load: loadCommunity },
] as const;

const markup = html`
  ${viewHero(
    '#0A84FF',
    '📻',
    'Radio',
    'Tausende Sender aus aller Welt, deine Lieblingssender und die öffentlichen Playlists der Community als Sender.',
  )}
  <div class="tabs vw-tabs" data-change="tab">${TABS.map(
    ({ name, text }, index) =>
      html`<button type="button" class="chip ${index === 0 && 'on'}" data-group="radiotab" data-value="${name}" aria-pressed="${String(index === 0)}">${text}</button>`,
  )}</div>
  <div id="radioTabSearch">
    <form class="card vw-search" data-submit="search">
      <label class="label" for="radioSearchInput">Internet-Radiosender durchsuchen</label>
      <input class="field" id="radioSearchInput" placeholder="z.B. Trance, Rock Antenne, BBC..." autocomplete="off" spellcheck="false" />
      <button class="btn">Suchen</button>
      <div class="vw-genres">${GENRES.map(
        (genre, index) =>
          html`<button type="button" class="chip" data-click="genre ${index}">${genre}</button>`,
      )}</div>
      <select class="field" id="radioState" aria-label="Nach Bundesland durchsuchen" data-change="state">
        <option value="">${t('Bundesland wählen...')}</option>
        ${FEDERAL_STATES.map((name) => html`<option value="${name}">${t(name)}</option>`)}
      </select>
    </form>
    <div class="wide-rows" id="radioSearchResults"></div>
  </div>
  <div id="radioTabFavorites" hidden><div class="wide-rows" id="radioFavoritesList"></div></div>
  <div id="radioTabCommunity" hidden><div class="wide-rows" id="radioCommunityList"></div></div>`;

function switchRadioTab(chosen: string | undefined): void {
  for (const tab of TABS) {
    byId(tab.panel).hidden = tab.name !== chosen;
    if (tab.name === chosen && 'load' in tab) void tab.load();
  }
}

export function startRadioView(): void {
  const { view } = addTab('radio', 'Radio', radioIcon, 40);
  render(view, markup);
  startFavorites(drawHits);
  startStationSearch();
  startCommunityList();

  const field = byId('radioSearchInput', HTMLInputElement);
  const state = byId('radioState', HTMLSelectElement);
  handleActions(view, {
    tab: ({ event }) => switchRadioTab((event.target as HTMLElement).dataset['value']),
    state: () => void searchRadioByState(state.value),
    search({ event }) {
      event.preventDefault();
      void searchRadioStations();
    },
    genre({ index }) {
      field.value = GENRES[index] ?? '';
      void searchRadioStations();
    },
  });
  view.addEventListener('shown', () => {
    void loadFirstStations();
    void loadFavorites();
    void loadCommunity();
  });
  onUserChange(() => {
    field.value = '';
    state.value = '';
  });
}
