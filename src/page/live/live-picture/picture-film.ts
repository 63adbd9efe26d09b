/** Makes the broadcast's pictures: one whenever something new is to be seen, and some while nothing is. */
import type { PictureFormat, PictureReport, SourceKind } from './picture-messages';
import { PicturePainter, type Shot } from './picture-painter';
import { PictureSource } from './picture-source';

/** Encodes the pictures that the film makes; they stay the film's to close. */
interface PictureEncoder {
  encFrame(frame: VideoFrame, now: number): void;
  /** After each picture. */
  encTick(now: number): void;
}

/** In milliseconds. A still window delivers nothing either, and viewers who have just come wait for a picture. */
const LONGEST_PAUSE = 500;
/** Frames of a source come a little early now and then. */
const TOLERANCE = 3;

/**
 * Pictures lie in this many canvases in turn. A canvas that is drawn on while somebody still holds its last picture would
 * be copied first, which takes longer than all the drawing.
 */
const CANVASES = 4;

const makePens = ({ W, H }: PictureFormat): OffscreenCanvasRenderingContext2D[] =>
  Array.from({ length: CANVASES }, () => {
    const pen = new OffscreenCanvas(W, H).getContext('2d', { alpha: false });
    if (!pen) throw new Error('Nothing can be drawn here');
    return pen;
  });

export class PictureFilm {
  readonly painter = new PicturePainter();
  /** While it is set, the picture keeps its size. */
  encoder: PictureEncoder | undefined;

  private pens: OffscreenCanvasRenderingContext2D[];
  private turn = 0;
  private readonly out: WritableStreamDefaultWriter<VideoFrame>;
  private readonly sources = new Map<SourceKind, PictureSource>();
  private last = Number.NEGATIVE_INFINITY;
  private pause: ReturnType<typeof setTimeout> | undefined;
  private count = 0;
  private countedSince = performance.now();

  constructor(
    out: WritableStream<VideoFrame>,
    public format: Readonly<PictureFormat>,
    private readonly report: (message: PictureReport) => void,
  ) {
    this.pens = makePens(format);
    this.out = out.getWriter();
    this.render(true);
  }

  resize(format: PictureFormat): void {
    if (this.encoder) return;
    this.format = format;
    this.pens = makePens(format);
  }

  setSource(kind: SourceKind, stream: ReadableStream<VideoFrame> | null): void {
    this.sources.get(kind)?.end();
    this.sources.delete(kind);
    if (stream) this.sources.set(kind, new PictureSource(stream, () => this.render(false)));
  }

  /** Makes a picture, unless the last one is too new for that; `force` shows a change at once. */
  render(force: boolean): void {
    const now = performance.now();
    if (!force && now - this.last < 1000 / this.format.fps - TOLERANCE) return;
    clearTimeout(this.pause);
    this.pause = setTimeout(() => this.render(true), LONGEST_PAUSE);
    const { desiredSize } = this.out;
    const hasRoom = desiredSize === null || desiredSize > 0;
    if (!hasRoom && !this.encoder) return;
    this.last = now;
    try {
      this.make(now, hasRoom);
    } catch {
      // A later picture may succeed; the broadcast waits for it.
    }
  }

  private make(now: number, hasRoom: boolean): void {
    const pen = this.pens[this.turn++ % CANVASES];
    if (!pen) return;
    try {
      this.painter.paint(pen, this.shotOf('screen'), this.shotOf('cam'));
    } catch {
      // Viewers get what has been painted until then.
    }
    const frame = new VideoFrame(pen.canvas, { timestamp: Math.round(now * 1000) });
    this.count++;
    this.encoder?.encFrame(frame, now);
    if (hasRoom) this.out.write(frame).catch(() => frame.close());
    else frame.close();
    this.encoder?.encTick(now);
    this.reportPace(now);
  }

  private reportPace(now: number): void {
    const passed = now - this.countedSince;
    if (passed < 1000) return;
    this.report({ t: 'stat', fps: (this.count * 1000) / passed });
    this.count = 0;
    this.countedSince = now;
  }

  private shotOf(kind: SourceKind): Shot | null {
    return this.sources.get(kind)?.shot ?? null;
  }
}
