/** What the page and the picture worker tell each other. */
import type { EncoderReport, EncoderSetup } from '../live-stream/worker-encoder';
import type { PictureLook } from './picture-painter';

export type SourceKind = 'screen' | 'cam';

export interface PictureFormat {
  W: number;
  H: number;
  fps: number;
}

/** Streams and covers are transferred. */
export type PictureMessage =
  /** Comes first; `out` takes the pictures. */
  | ({ t: 'init'; out: WritableStream<VideoFrame> } & PictureFormat)
  | ({ t: 'size' } & PictureFormat)
  /** Without a stream, the source is off. */
  | { t: 'src'; kind: SourceKind; stream: ReadableStream<VideoFrame> | null }
  | ({ t: 'cfg' } & PictureLook)
  | { t: 'art'; bmp: ImageBitmap | null }
  /** Encodes the pictures for a broadcast, until told to stop; they keep their size meanwhile. */
  | ({ t: 'enc' } & EncoderSetup)
  | { t: 'encstop' };

export type PictureReport =
  /** Pictures a second, once a second while there are any. */
  { t: 'stat'; fps: number } | EncoderReport;
