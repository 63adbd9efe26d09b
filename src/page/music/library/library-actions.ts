/** What the library adds to the menu of a track. */
import type { TrackName } from '../../../shared/records';
import { page, state } from '../../core/page';
import { addTrackAction } from '../../frame/track-menu/track-menu';
import { editIcon, playlistIcon, radioIcon, searchIcon, trashIcon } from '../../ui/markup/icons';
import { deleteTrack, renameTrack } from './own-files';

const hasFile = (name: TrackName) => state.libraryMetaMap.has(name);

export function addLibraryActions(): void {
  addTrackAction('start-auto-radio', {
    text: 'Automatisches Radio starten',
    icon: radioIcon,
    run: (name) => page.startAutoRadio?.(name),
    isOffered: () => page.startAutoRadio !== undefined,
  });
  addTrackAction('identify-song', {
    text: 'Song erkennen',
    icon: searchIcon,
    run: (name) => page.identifyLibrarySong?.(name),
    isOffered: (name) => page.identifyLibrarySong !== undefined && hasFile(name),
  });
  addTrackAction('add-to-playlist', {
    text: 'Zu Playlist hinzufügen',
    icon: playlistIcon,
    run: (name) => page.addToPlaylistPrompt(name),
  });
  addTrackAction('rename', { text: 'Umbenennen …', icon: editIcon, run: renameTrack, isOffered: hasFile });
  addTrackAction('delete', {
    text: 'Aus Bibliothek löschen',
    icon: trashIcon,
    run: deleteTrack,
    isOffered: hasFile,
    isDangerous: true,
  });
}
