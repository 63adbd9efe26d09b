/** The dialogs of the uploads. They open from the shelf, the own songs and the menu of a song, and from one another. */
import type { UploadRecord } from '../../facades/music';
import type { UploadAlbumRecord } from './upload-records';

interface UploadDialogs {
  /** One file becomes a song, several an album. Completes when the dialog is there, as `editAlbum` does. */
  upload(files?: readonly File[]): Promise<void>;
  showAlbum(id: string): void;
  /** Without an album it makes a new one. */
  editAlbum(album?: UploadAlbumRecord): Promise<void>;
  deleteAlbum(album: UploadAlbumRecord): void;
  editSong(song: UploadRecord): void;
  deleteSong(song: UploadRecord): void;
  reportSong(song: UploadRecord): void;
}

/** `startUploadForms` provides them. */
export const uploadDialogs = {} as UploadDialogs;
