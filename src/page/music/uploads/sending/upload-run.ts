import type { SongSender } from './send-song';
import type { UploadDialog } from './upload-dialog-frame';

/** One run of the upload dialog. What the user has chosen for a song stays when its form is drawn again. */
export interface Upload {
  dialog: UploadDialog;
  send: SongSender;
  cover: File | undefined;
  genre: string;
  /** Completes when the user's albums are known, into which a song can go, or can't be had. */
  albums: Promise<unknown>;
  /** Goes back to the choice of files. */
  chooseAgain(): void;
}
