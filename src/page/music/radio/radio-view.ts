/** The radio's view: the search for stations, the user's own ones, and the community's. */
import './radio.css';
import { page } from '../../core/page';
import { onUserChange } from '../../core/session';
import { t } from '../../core/text';
import { addTab } from '../../frame/views/views';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { radioIcon } from '../../ui/markup/icons';
import { html, render } from '../../ui/markup/markup';
import { loadCommunity, startCommunityList } from './community-list';
import { loadFavorites, startFavorites } from './favorite-stations';
import { drawHits, loadFirstStations, searchRadioByState, startStationSearch } from './station-search';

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
  <div data-change="tab">${TABS.map(
    ({ name, text }, index) =>
      html`<button type="button" class="chip ${index === 0 && 'on'}" data-group="radiotab" data-value="${name}" aria-pressed="${String(index === 0)}">${text}</button>`,
  )}</div>
  <div id="radioTabSearch">
    <form class="card" data-submit="search">
      <label class="label" for="radioSearchInput">Internet-Radiosender durchsuchen</label>
      <input class="field" id="radioSearchInput" placeholder="z.B. Trance, Rock Antenne, BBC..." autocomplete="off" spellcheck="false" />
      <button class="btn">Suchen</button>
      <label class="label" for="radioState">Nach Bundesland durchsuchen</label>
      <select class="field" id="radioState" aria-label="Nach Bundesland durchsuchen" data-change="state">
        <option value="">${t('Bundesland wählen...')}</option>
        ${FEDERAL_STATES.map((name) => html`<option value="${name}">${t(name)}</option>`)}
      </select>
    </form>
    <div id="radioSearchResults"></div>
  </div>
  <div id="radioTabFavorites" hidden><div id="radioFavoritesList"></div></div>
  <div id="radioTabCommunity" hidden><div id="radioCommunityList"></div></div>`;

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

  const state = byId('radioState', HTMLSelectElement);
  handleActions(view, {
    tab: ({ event }) => switchRadioTab((event.target as HTMLElement).dataset['value']),
    state: () => void searchRadioByState(state.value),
    search({ event }) {
      event.preventDefault();
      void page.searchRadioStations?.();
    },
  });
  view.addEventListener('shown', () => {
    void loadFirstStations();
    void loadFavorites();
    void loadCommunity();
  });
  onUserChange(() => {
    byId('radioSearchInput', HTMLInputElement).value = '';
    state.value = '';
  });
}
