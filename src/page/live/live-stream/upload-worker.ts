/** Uploads a broadcast apart from the page, however busy that is. */
import { PieceUpload, type UploadTarget } from './piece-upload';
import type { StreamPiece } from './worker-encoder';

export type UploadMessage =
  /** Comes first. */
  | ({ t: 'cfg' } & UploadTarget)
  | StreamPiece
  /** Pieces come from there too, past the page; it is transferred. */
  | { t: 'port'; port: MessagePort };

let upload: PieceUpload | undefined;

function obey({ data }: MessageEvent<UploadMessage>): void {
  if (data.t === 'cfg') upload = new PieceUpload(data, (report) => postMessage(report));
  else if (data.t === 'port') data.port.onmessage = obey;
  else upload?.take(data);
}

addEventListener('message', obey);
// The page waits for a first word.
postMessage(null);
