/** Keeps the newest frame of the shared screen or the camera, ready to be drawn. */
import { assign } from '../../../shared/assign';
import type { Shot } from './picture-painter';

/** In milliseconds for a million pixels: a graphics card needs one or two, a processor more than thirty. */
const SLOW = 10;
const TRIES = 3;

/**
 * Without a graphics card, the browser takes many times as long to draw a video's frame as to copy it. What it says of
 * the card doesn't tell, so it is tried.
 */
function isSlowToDraw(frame: VideoFrame): boolean {
  const pen = new OffscreenCanvas(640, 360).getContext('2d', { alpha: false });
  const times = Array.from({ length: TRIES }, () => {
    const startedAt = performance.now();
    pen?.drawImage(frame, 0, 0, 640, 360);
    return performance.now() - startedAt;
  });
  return Math.min(...times) > (SLOW * frame.codedWidth * frame.codedHeight) / 1e6;
}

let copiesFrames: boolean | undefined;

/** Copies each frame into a canvas, which draws fast. */
class FrameCopy {
  private readonly canvas = new OffscreenCanvas(1, 1);
  private readonly pen = this.canvas.getContext('2d', { willReadFrequently: true });
  private pixels = new ImageData(1, 1);

  async take(frame: VideoFrame): Promise<Shot> {
    const { width = 1, height = 1 } = frame.visibleRect ?? {};
    if (this.pixels.width !== width || this.pixels.height !== height) {
      this.pixels = new ImageData(width, height);
      assign(this.canvas, { width, height });
    }
    await frame.copyTo(this.pixels.data, { format: 'RGBA' });
    this.pen?.putImageData(this.pixels, 0, 0);
    return { image: this.canvas, width: frame.displayWidth, height: frame.displayHeight };
  }
}

export class PictureSource {
  /** Stays when the stream ends, until the page says that the source is off. */
  shot: Shot | null = null;
  private frame: VideoFrame | undefined;
  private readonly copy = new FrameCopy();
  private readonly reader: ReadableStreamDefaultReader<VideoFrame>;
  private isOff = false;

  constructor(stream: ReadableStream<VideoFrame>, onFrame: () => void) {
    this.reader = stream.getReader();
    // One that fails has ended.
    this.read(onFrame).catch(() => {});
  }

  end(): void {
    this.isOff = true;
    this.reader.cancel().catch(() => {});
    this.frame?.close();
  }

  private async read(onFrame: () => void): Promise<void> {
    for (;;) {
      const { value: frame } = await this.reader.read();
      if (!frame) return;
      copiesFrames ??= isSlowToDraw(frame);
      if (copiesFrames) await this.copyOf(frame);
      else this.hold(frame);
      if (this.isOff) return frame.close();
      onFrame();
    }
  }

  private async copyOf(frame: VideoFrame): Promise<void> {
    try {
      this.shot = await this.copy.take(frame);
      frame.close();
    } catch {
      // Some formats can only be drawn.
      this.hold(frame);
    }
  }

  private hold(frame: VideoFrame): void {
    this.frame?.close();
    this.frame = frame;
    this.shot = { image: frame, width: frame.displayWidth, height: frame.displayHeight };
  }
}
