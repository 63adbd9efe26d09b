/** The list of the community's stations. */
import { API } from '../../core/page';
import { isolated, joinFacts, t, tf } from '../../core/text';
import type { CommunityStationRecord } from '../../server/radio-operations';
import { byId } from '../../ui/markup/elements';
import { broadcastIcon, playIcon } from '../../ui/markup/icons';
import { playlistTitle } from '../library/likes';
import { isCommunityStation, playCommunityStation } from './community-stations';
import { createStationList, type StationList } from './station-list';
import { nothing, row } from './station-rows';

let list: StationList<CommunityStationRecord> | undefined;

export async function loadCommunity(): Promise<void> {
  await list?.load({
    ask: API.radioCommunity,
    none: nothing(t('Noch keine veröffentlichten Sender auf diesem Server'), broadcastIcon),
    failure: 'Community-Sender konnten nicht geladen werden',
  });
}

export function startCommunityList(): void {
  list = createStationList(byId('radioCommunityList'), {
    row: (station, index) =>
      row(index, {
        cover: broadcastIcon,
        title: playlistTitle(station.name),
        line: joinFacts(`${t('von')} ${isolated(station.owner_name)}`, tf('{0} Titel', station.count)),
        isPlaying: isCommunityStation(station),
        button: playIcon,
      }),
    play: ({ owner_id, name }) => void playCommunityStation(owner_id, name),
  });
}
