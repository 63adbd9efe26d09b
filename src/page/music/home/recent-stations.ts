/** The shelf of the radio stations that the user listened to last. */

import { haptic } from '../../core/haptic';
import { page } from '../../core/page';
import { onUserChange } from '../../core/session';
import { readJson, writeJson, writeText } from '../../core/storage';
import { t } from '../../core/text';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { broadcastIcon, playIcon, radioIcon } from '../../ui/markup/icons';
import { html, type Markup } from '../../ui/markup/markup';
import { picture } from '../search/hits';
import { showTiles } from './shelves';

const ID = 'homeRecentRadio';
const RADIO_RECENT_KEY = 'kavoron_recent_radio';
const LENGTH = 12;

interface RecentStation {
  name: string;
  /** The stream's address; only a live station has one. */
  url?: string;
  isCommunity: boolean;
  /** Who published a community station. */
  ownerId: number | null;
  /** The station's logo. */
  artUrl: string | null;
}

function recentStations(): RecentStation[] {
  const stored = readJson(RADIO_RECENT_KEY);
  return Array.isArray(stored) ? stored.filter((station) => typeof station?.name === 'string') : [];
}

/** The radio calls it for each station that starts. */
export function recordRecentRadio(station: RecentStation): void {
  if (!station.name) return;
  const keyOf = ({ isCommunity, name, ownerId }: RecentStation) =>
    JSON.stringify([isCommunity, name, ownerId]);
  const others = recentStations().filter((other) => keyOf(other) !== keyOf(station));
  writeJson(RADIO_RECENT_KEY, [station, ...others].slice(0, LENGTH));
}

function tile({ name, isCommunity, artUrl }: RecentStation, index: number): Markup {
  return html`<div class="tile no-i18n" role="button" tabindex="-1" data-click="play ${index}" title="${name}">
    <span class="cover">${picture(artUrl ?? undefined, isCommunity ? broadcastIcon : radioIcon)}<span class="play-btn">${playIcon}</span></span>
    <span class="row-title">${name}</span><span class="row-sub">${t(isCommunity ? 'Community-Radio' : 'Live-Sender')}</span>
  </div>`;
}

let shown: readonly RecentStation[] = [];

export function loadHomeRecentRadio(): void {
  shown = recentStations();
  showTiles(ID, shown.map(tile));
}

function play(station: RecentStation | undefined): void {
  if (!station) return;
  haptic();
  const { name, url = '', isCommunity, ownerId, artUrl } = station;
  if (!isCommunity) page.playRadioStation?.({ name, url, favicon: artUrl ?? '' });
  else if (ownerId !== null) page.playCommunityStation?.(ownerId, encodeURIComponent(name));
}

export function startRecentStations(): void {
  handleActions(byId(ID), { play: ({ index }) => play(shown[index]) });
  onUserChange(() => {
    writeText(RADIO_RECENT_KEY, null);
    showTiles(ID, []);
  });
}
