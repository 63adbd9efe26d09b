/** Starts what carries a broadcast to the server: in a worker, or on the page where none can be had. */
import { PieceUpload, type UploadReport, type UploadTarget } from './piece-upload';
import type { UploadMessage } from './upload-worker';
import type { StreamPiece } from './worker-encoder';

export interface Uploader {
  take(piece: StreamPiece): void;
  /** Takes the pieces that come from there. */
  takeFrom(port: MessagePort): void;
  /** Drops what hasn't arrived by now. */
  stop(): void;
}

/** Completes when the worker runs. */
async function startWorker(): Promise<Worker | null> {
  try {
    const worker = new Worker(new URL('./upload-worker.ts', import.meta.url), { type: 'module' });
    return await new Promise((resolve) => {
      worker.onmessage = () => resolve(worker);
      worker.onerror = () => resolve(null);
    });
  } catch {
    return null;
  }
}

export async function startUploader(
  target: UploadTarget,
  hear: (report: UploadReport) => void,
): Promise<Uploader> {
  const worker = await startWorker();
  if (!worker) {
    const upload = new PieceUpload(target, hear);
    return {
      take: (piece) => upload.take(piece),
      takeFrom(port) {
        port.onmessage = ({ data }: MessageEvent<StreamPiece>) => upload.take(data);
      },
      stop: () => upload.stop(),
    };
  }
  worker.onmessage = ({ data }: MessageEvent<UploadReport>) => hear(data);
  const post = (message: UploadMessage, ...transferred: Transferable[]) =>
    worker.postMessage(message, transferred);
  post({ t: 'cfg', ...target });
  return {
    take: post,
    takeFrom: (port) => post({ t: 'port', port }, port),
    stop: () => worker.terminate(),
  };
}
