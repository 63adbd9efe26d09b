/**
 * Encodes a broadcast where its pictures are made, in the picture worker, and hands the stream on in pieces of a second,
 * past the page. It has no page access.
 */
import { messageOf } from '../../../shared/message-of';
import type { EncoderChoice } from './encoder-choice';
import { MkvLive } from './matroska-writer';
import { SoundEncoder } from './sound-encoder';

/** What the page sends to begin with; sound and port are transferred. */
export interface EncoderSetup extends Pick<EncoderChoice, 'vcfg' | 'vcodec'> {
  /** What the mixer gives out; null for a broadcast without sound. */
  audio: ReadableStream<AudioData> | null;
  /** The mixer's samples a second. */
  rate: number;
  /** Channels; 2 when absent. */
  ch?: number;
  /** The sound's bits a second. */
  abr: number;
  /** Leads to the worker that uploads. */
  port: MessagePort;
}

/** The broadcast's picture as it is composed. */
interface LivePicture {
  W: number;
  H: number;
  fps: number;
}

/** A piece of the stream, on its way to the server. */
export interface StreamPiece {
  t: 'chunk';
  /** Counts from 0. */
  seq: number;
  blob: Blob;
  /** When it was made, in Unix milliseconds. */
  at: number;
}

export type EncoderReport =
  /** Once a second: pictures encoded a second, and how many have been left out since the beginning. */
  | { t: 'enc'; fps: number; drops: number }
  | { t: 'encwarn'; msg: string }
  /** It has failed for good. */
  | { t: 'encerr'; msg: string };

/** In milliseconds. */
const PIECE = 1000;
/** A little less than two seconds, or a picture that comes early would have to wait for the next. */
const KEY_FRAMES_APART = 1990;
/** Pictures are left out rather than kept waiting. */
const MOST_WAITING = 3;
/** In microseconds. Pictures of one time would not be a valid stream. */
const SHORTEST_STEP = 1000;
const LAST_ERROR = 3;

class WorkerEncoder {
  private readonly writer: MkvLive;
  private video: VideoEncoder | undefined;
  private sound: SoundEncoder | undefined;
  /** The encoder's description of its stream. */
  private vpriv: Uint8Array | undefined;
  private hasEnded = false;
  private errors = 0;

  private bytes: Uint8Array<ArrayBuffer>[] = [];
  private seq = 0;
  private handedOnAt = performance.now();

  /**
   * A new encoder takes a moment to begin, and leaves a hole behind the pictures that it got first. So these only wake
   * it, and the stream goes on with the first key frame after them.
   */
  private isAwake = false;
  private beginsAt = Number.POSITIVE_INFINITY;
  private keyAt = Number.NEGATIVE_INFINITY;
  private lastTime = Number.NEGATIVE_INFINITY;
  private encoded = 0;
  private drops = 0;
  private reportedAt = performance.now();

  constructor(
    private readonly setup: EncoderSetup,
    picture: LivePicture,
    private readonly report: (message: EncoderReport) => void,
  ) {
    const { vcodec, audio, rate, ch = 2 } = setup;
    const out = (bytes: Uint8Array<ArrayBuffer>) => this.bytes.push(bytes);
    this.writer = new MkvLive({ vcodec, ...picture, rate: audio ? rate : 0, ch, out });
  }

  /** Says whether it runs; otherwise it has reported why not. */
  start(): boolean {
    try {
      this.openVideo(this.setup.vcfg);
    } catch (failure) {
      this.encStop();
      this.report({ t: 'encerr', msg: messageOf(failure) });
      return false;
    }
    this.openSound();
    return true;
  }

  /** Takes a picture, which stays the caller's to close; `now` is on the clock of `performance.now`. */
  encFrame(frame: VideoFrame, now: number): void {
    if (this.video?.state !== 'configured') return;
    if (this.video.encodeQueueSize > MOST_WAITING) {
      if (this.isAwake) this.drops++;
      return;
    }
    const keyFrame = now - this.keyAt >= KEY_FRAMES_APART;
    const timestamp = Math.max(frame.timestamp, this.lastTime + SHORTEST_STEP);
    const picture = timestamp === frame.timestamp ? frame : new VideoFrame(frame, { timestamp });
    try {
      this.video.encode(picture, { keyFrame });
      this.lastTime = timestamp;
      if (keyFrame) this.keyAt = now;
      if (keyFrame && this.isAwake) this.beginsAt = Math.min(this.beginsAt, timestamp);
    } catch {
      this.drops++;
    } finally {
      if (picture !== frame) picture.close();
    }
  }

  /** Hands on what a second has brought; called after each picture. */
  encTick(now: number): void {
    if (now - this.handedOnAt >= PIECE && this.bytes.length > 0) {
      const blob = new Blob(this.bytes);
      this.bytes = [];
      this.handedOnAt = now;
      const piece: StreamPiece = { t: 'chunk', seq: this.seq++, blob, at: Date.now() };
      this.setup.port.postMessage(piece);
    }
    const passed = now - this.reportedAt;
    if (passed < PIECE) return;
    this.report({ t: 'enc', fps: (this.encoded * 1000) / passed, drops: this.drops });
    this.encoded = 0;
    this.reportedAt = now;
  }

  encStop(): void {
    this.hasEnded = true;
    if (this.video && this.video.state !== 'closed') this.video.close();
    if (this.sound) this.sound.end();
    else this.setup.audio?.cancel().catch(() => {});
    this.setup.port.close();
  }

  private openVideo(config: VideoEncoderConfig): void {
    this.video = new VideoEncoder({
      output: (chunk, metadata) => this.write(chunk, metadata),
      error: (failure) => this.encErr(messageOf(failure)),
    });
    this.video.configure(config);
    this.isAwake = false;
    this.beginsAt = Number.POSITIVE_INFINITY;
    this.keyAt = Number.NEGATIVE_INFINITY;
  }

  private openSound(): void {
    const { audio: stream, abr: bitrate } = this.setup;
    if (!stream) return;
    const warn = (message: string) => this.report({ t: 'encwarn', msg: `Ton: ${message}` });
    try {
      this.sound = new SoundEncoder({ stream, bitrate, writer: this.writer, warn });
    } catch (failure) {
      warn(messageOf(failure));
    }
  }

  private write(chunk: EncodedVideoChunk, metadata: EncodedVideoChunkMetadata | undefined): void {
    if (this.hasEnded) return;
    const description = metadata?.decoderConfig?.description;
    if (description) this.vpriv = copyOf(description);
    if (!this.isAwake) {
      this.isAwake = true;
      this.keyAt = Number.NEGATIVE_INFINITY;
    }
    if (chunk.timestamp < this.beginsAt) return;
    const data = new Uint8Array(chunk.byteLength);
    chunk.copyTo(data);
    this.writer.video(data, chunk.type === 'key', chunk.timestamp, this.vpriv);
    this.encoded++;
  }

  /** The stream goes on with a new encoder; the second time the processor may take over from a graphics card. */
  private encErr(message: string): void {
    if (this.hasEnded) return;
    this.errors++;
    this.report({ t: 'encwarn', msg: message });
    if (this.errors >= LAST_ERROR) {
      this.report({ t: 'encerr', msg: message });
      return;
    }
    const { vcfg } = this.setup;
    try {
      this.openVideo(this.errors === 1 ? vcfg : { ...vcfg, hardwareAcceleration: 'no-preference' });
    } catch (failure) {
      this.report({ t: 'encerr', msg: messageOf(failure) });
    }
  }
}

const copyOf = (source: AllowSharedBufferSource): Uint8Array =>
  ArrayBuffer.isView(source)
    ? new Uint8Array(source.buffer, source.byteOffset, source.byteLength).slice()
    : new Uint8Array(source).slice();

export type { WorkerEncoder };

/** Begins a broadcast's stream; undefined when that fails, which has been reported then. */
export function encStart(
  setup: EncoderSetup,
  picture: LivePicture,
  report: (message: EncoderReport) => void,
): WorkerEncoder | undefined {
  const encoder = new WorkerEncoder(setup, picture, report);
  return encoder.start() ? encoder : undefined;
}
