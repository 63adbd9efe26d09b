/** Internet radio and the community's stations, and what song a station plays. */
import { state } from '../../core/page';
import { addTrackAction } from '../../frame/track-menu/track-menu';
import { radioIcon, searchIcon } from '../../ui/markup/icons';
import { startAutoRadio } from './auto-radio';
import { identifyLibrarySong, startSongIdentification } from './identify-song';
import { startRadioPlayer } from './radio-player';
import { startRadioView } from './radio-view';

export function startRadio(): void {
  addTrackAction(
    'start-auto-radio',
    { text: 'Automatisches Radio starten', icon: radioIcon, run: startAutoRadio },
    'add-to-queue',
  );
  addTrackAction(
    'identify-song',
    {
      text: 'Song erkennen',
      icon: searchIcon,
      run: identifyLibrarySong,
      isOffered: (name) => state.libraryMetaMap.has(name),
    },
    'start-auto-radio',
  );
  startRadioPlayer();
  startSongIdentification();
  startRadioView();
}
