/** What the library adds to the menu of a track. */
import type { TrackName } from '../../../shared/records';
import { state } from '../../core/page';
import { addTrackAction } from '../../frame/track-menu/track-menu';
import { editIcon, trashIcon } from '../../ui/markup/icons';
import { deleteTrack, renameTrack } from './own-files';

const hasFile = (name: TrackName) => state.libraryMetaMap.has(name);

export function addLibraryActions(): void {
  addTrackAction('rename', { text: 'Umbenennen …', icon: editIcon, run: renameTrack, isOffered: hasFile });
  addTrackAction('delete', {
    text: 'Aus Bibliothek löschen',
    icon: trashIcon,
    run: deleteTrack,
    isOffered: hasFile,
    isDangerous: true,
  });
}
