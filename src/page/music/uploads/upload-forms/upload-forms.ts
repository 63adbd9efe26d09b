/** Everything in which the user publishes, edits, deletes and reports songs and albums. */
import { assign } from '../../../../shared/assign';
import { deleteAlbum } from '../album/album-deletion';
import { editAlbum } from '../album/album-editor';
import { showAlbum, startAlbumPage } from '../album/album-page';
import { startUploadDialog } from '../sending/upload-dialog-frame';
import { openUpload } from '../sending/upload-start';
import { editSong } from '../songs/song-editor';
import { deleteSong, reportSong } from '../songs/song-report';
import { uploadDialogs } from '../upload-dialogs';

export function startUploadForms(): void {
  startUploadDialog();
  startAlbumPage();
  assign(uploadDialogs, {
    upload: openUpload,
    showAlbum,
    editAlbum,
    deleteAlbum,
    editSong,
    deleteSong,
    reportSong,
  } satisfies typeof uploadDialogs);
}
