/** Looks for stations in the server's directory: the popular ones, by a text, or by federal state. */
import { API } from '../../core/page';
import { t, tf } from '../../core/text';
import type { StationRecord } from '../../server/radio-operations';
import { isSecondClick } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { checkIcon, plusIcon } from '../../ui/markup/icons';
import { html } from '../../ui/markup/markup';
import { addFavorite, isFavorite } from './favorite-stations';
import { playRadioStation } from './radio-player';
import { createStationList, type StationList } from './station-list';
import { nothing, stationRow } from './station-rows';

let list: StationList<StationRecord> | undefined;

/** Favourites are marked among the hits. */
export const drawHits = () => list?.draw();

async function loadTop(): Promise<void> {
  await list?.load({
    ask: API.radioTop,
    waiting: t('Lade beliebte Sender...'),
    none: nothing(t('Keine Sender verfügbar')),
    failure: 'Verzeichnis nicht erreichbar',
  });
}

/** By the text in the view's field; without one the popular stations show. */
export async function searchRadioStations(): Promise<void> {
  const text = byId('radioSearchInput', HTMLInputElement).value.trim();
  byId('radioState', HTMLSelectElement).value = '';
  if (!text) return loadTop();
  await list?.load({
    ask: () => API.radioSearch(text, ''),
    waiting: t('Suche...'),
    none: nothing(t('Keine Sender gefunden')),
    failure: 'Fehler bei der Suche',
  });
}

export async function searchRadioByState(state: string): Promise<void> {
  if (!state) return;
  byId('radioSearchInput', HTMLInputElement).value = '';
  await list?.load({
    ask: () => API.radioSearch('', state),
    waiting: tf('Suche Sender in {0}...', state),
    none: nothing(tf('Keine Sender in {0} gefunden', state)),
    failure: 'Fehler bei der Suche',
  });
}

/** Unless the view shows what was looked for last; what hasn't been found yet is looked for again. */
export async function loadFirstStations(): Promise<void> {
  if (list?.isLoaded()) return;
  const { value } = byId('radioState', HTMLSelectElement);
  await (value ? searchRadioByState(value) : searchRadioStations());
}

export function startStationSearch(): void {
  const saveButton = (index: number) =>
    html`<button type="button" class="icon-btn small" tabindex="-1" data-click="save ${index}" title="${t('Als eigenen Sender speichern')}">${plusIcon}</button>`;
  const savedMark = html`<span class="radio-saved" title="${t('Unter „Meine Sender“')}">${checkIcon}</span>`;
  list = createStationList(byId('radioSearchResults'), {
    row: (station, index) => stationRow(index, station, isFavorite(station) ? savedMark : saveButton(index)),
    play: (station) => playRadioStation(station),
    actions: {
      save(station, call) {
        if (!isSecondClick(call)) void addFavorite(station);
      },
    },
  });
}
