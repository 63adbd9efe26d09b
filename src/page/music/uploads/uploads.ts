/** Songs and albums that users publish: their shelf on the home view, playing, uploading and managing them. */
import { byId } from '../../ui/markup/elements';
import { isAudioFile } from './audio-files';
import { startOwnUploads } from './own-uploads';
import { tellUploadsChange } from './upload-changes';
import { uploadDialogs } from './upload-dialogs';
import { startUploadForms } from './upload-forms/upload-forms';
import { startUploadMenu } from './upload-menu';
import { playUploads } from './upload-playback';
import { startUploadShelf } from './upload-shelf';

/** Takes songs that are dropped anywhere on the home view. */
function takeDrop(event: DragEvent): void {
  const songs = [...(event.dataTransfer?.files ?? [])].filter(isAudioFile);
  const isOnHome = event.target instanceof Element && byId('view-download').contains(event.target);
  if (songs.length === 0 || !isOnHome || document.getElementById('ucDlg')) return;
  event.preventDefault();
  uploadDialogs.upload(songs);
}

export function startUploads(): void {
  startUploadForms();
  startUploadMenu();
  startUploadShelf();
  startOwnUploads();
  window.addEventListener('drop', takeDrop);
  window.KavoronUploads = {
    open: (files = []) => uploadDialogs.upload([files].flat()),
    openAlbum: uploadDialogs.showAlbum,
    refresh: () => tellUploadsChange(),
    play: playUploads,
  };
}
