/** The user's own stations, which the account keeps. */
import { API, page } from '../../core/page';
import { t, tf } from '../../core/text';
import type { StationRecord } from '../../server/radio-operations';
import { isSecondClick } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { closeIcon } from '../../ui/markup/icons';
import { html } from '../../ui/markup/markup';
import { playRadioStation } from './radio-player';
import { createStationList, type StationList } from './station-list';
import { nothing, stationRow } from './station-rows';

let list: StationList<StationRecord> | undefined;

export const isFavorite = ({ station_uuid: id }: StationRecord) =>
  list?.stations().some((station) => station.station_uuid === id) ?? false;

export async function loadFavorites(): Promise<void> {
  await list?.load({
    ask: API.radioFavorites,
    none: nothing(t('Noch keine eigenen Sender - unter "Suchen" welche hinzufügen')),
    failure: 'Deine Sender konnten nicht geladen werden',
  });
}

export async function addFavorite(station: StationRecord): Promise<void> {
  const { ok, error } = await API.radioFavoriteAdd(station);
  if (!ok) {
    page.showToast(error ?? t('Konnte Sender nicht speichern'));
    return;
  }
  page.showToast(tf('"{0}" zu deinen Sendern hinzugefügt', station.name));
  await loadFavorites();
}

async function removeFavorite({ station_uuid: id }: StationRecord): Promise<void> {
  const { ok, error } = await API.radioFavoriteRemove(id);
  if (!ok) page.showToast(error ?? t('Konnte Sender nicht entfernen'));
  await loadFavorites();
}

export function startFavorites(onChange: () => void): void {
  const removeButton = (index: number) =>
    html`<button type="button" class="icon-btn small" tabindex="-1" data-click="remove ${index}" title="${t('Entfernen')}">${closeIcon}</button>`;
  list = createStationList(byId('radioFavoritesList'), {
    row: (station, index) => stationRow(index, station, removeButton(index)),
    play: (station) => playRadioStation(station),
    actions: {
      remove(station, call) {
        if (!isSecondClick(call)) void removeFavorite(station);
      },
    },
    onChange,
  });
}
