/** The shelf of the radio stations that the user listened to last. */

import { haptic } from '../../core/haptic';
import { onUserChange } from '../../core/session';
import { t } from '../../core/text';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { broadcastIcon, playIcon, radioIcon } from '../../ui/markup/icons';
import { html, type Markup } from '../../ui/markup/markup';
import { playlistTitle } from '../library/likes';
import { playCommunityStation } from '../radio/community-stations';
import { forgetStations, type RecentStation, recentStations } from '../radio/heard-stations';
import { playRadioStation } from '../radio/radio-player';
import { picture } from '../search/hits';
import { showTiles } from './shelves';

const ID = 'homeRecentRadio';

function tile({ name, isCommunity, artUrl }: RecentStation, index: number): Markup {
  const title = isCommunity ? playlistTitle(name) : name;
  return html`<div class="tile no-i18n" role="button" tabindex="-1" data-click="play ${index}" title="${title}">
    <span class="cover">${picture(artUrl ?? undefined, isCommunity ? broadcastIcon : radioIcon)}<span class="play-btn">${playIcon}</span></span>
    <span class="row-title">${title}</span><span class="row-sub">${t(isCommunity ? 'Community-Radio' : 'Live-Sender')}</span>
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
  if (!isCommunity) playRadioStation({ name, url, favicon: artUrl ?? '' });
  else if (ownerId !== null) void playCommunityStation(ownerId, name);
}

export function startRecentStations(): void {
  handleActions(byId(ID), { play: ({ index }) => play(shown[index]) });
  onUserChange(() => {
    forgetStations();
    showTiles(ID, []);
  });
}
