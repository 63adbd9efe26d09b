/** Encodes the mixer's sound for a broadcast, in the picture worker. When it fails, the pictures go on. */
import { assign } from '../../../shared/assign';
import { messageOf } from '../../../shared/message-of';
import type { MkvLive } from './matroska-writer';
import { createSoundClock } from './sound-clock';

/** Pieces of sound, a hundredth of a second each. A worker that was busy hands on seconds of them at once. */
const MOST_WAITING = 1000;
/** In microseconds; what a packet holds where the browser doesn't tell. */
const PACKET = 20_000;
/** In milliseconds, from one encoder that failed to the next. */
const REST = 1000;

/** As the encoder takes them; the type declarations don't know the last two yet. */
const MUSIC: OpusEncoderConfig & { application: string; signal: string } = {
  complexity: 10,
  frameDuration: 20_000,
  application: 'audio',
  signal: 'music',
};

interface SoundOptions {
  stream: ReadableStream<AudioData>;
  /** Bits a second. */
  bitrate: number;
  writer: MkvLive;
  warn(message: string): void;
}

/**
 * Time is counted in the sound itself: browsers may date the first piece seconds ahead, and encoders count on from
 * there, whatever is lost on the way. The sound's clock finds out where that belongs among the pictures.
 */
export class SoundEncoder {
  private encoder = this.open();
  private openedAt = performance.now();
  private readonly reader: ReadableStreamDefaultReader<AudioData>;
  private readonly clock = createSoundClock();
  private offset = 0;
  /** How much sound the encoder has been given, and has given back, in microseconds. */
  private given = 0;
  private encoded = 0;
  /** Until when the stream has sound, in microseconds. */
  private filledTo = Number.NEGATIVE_INFINITY;
  private rate = 0;
  private channels = 0;
  private hasEnded = false;

  constructor(private readonly options: SoundOptions) {
    this.reader = options.stream.getReader();
    void this.read();
  }

  end(): void {
    this.hasEnded = true;
    if (this.encoder.state !== 'closed') this.encoder.close();
    this.reader.cancel().catch(() => {});
  }

  private open(): AudioEncoder {
    return new AudioEncoder({
      output: (packet) => this.write(packet),
      error: (failure) => this.options.warn(messageOf(failure)),
    });
  }

  private write(packet: EncodedAudioChunk): void {
    if (this.hasEnded) return;
    const length = packet.duration ?? PACKET;
    const time = this.encoded + this.offset;
    this.encoded += length;
    // Players stumble over sound that overlaps, as it would where the clocks were tied anew, and over tiny gaps.
    if (time < this.filledTo - length / 2) return;
    const start = time < this.filledTo + length / 2 ? this.filledTo : time;
    const data = new Uint8Array(packet.byteLength);
    packet.copyTo(data);
    if (this.options.writer.audio(data, start)) this.filledTo = start + length;
  }

  private async read(): Promise<void> {
    while (!this.hasEnded) {
      const { value: sound } = await this.reader.read().catch(() => ({ value: undefined }));
      if (!sound) return;
      try {
        await this.encode(sound);
      } catch {
        // The next piece may do.
      } finally {
        sound.close();
      }
    }
  }

  private async encode(sound: AudioData): Promise<void> {
    if (this.encoder.state === 'closed') this.replace();
    if (sound.sampleRate !== this.rate || sound.numberOfChannels !== this.channels) await this.follow(sound);
    if (this.encoder.state !== 'configured' || this.encoder.encodeQueueSize >= MOST_WAITING) return;
    this.encoder.encode(sound);
    this.given += (sound.numberOfFrames * 1e6) / sound.sampleRate;
    const now = performance.now() * 1000;
    this.offset = this.clock(now - this.given, now);
  }

  /** What the failed encoder still had is lost. */
  private replace(): void {
    if (this.hasEnded || performance.now() - this.openedAt < REST) return;
    this.encoder = this.open();
    this.openedAt = performance.now();
    this.encoded = this.given;
    this.rate = 0;
  }

  /** Sets the encoder up for the sound as it really arrives. */
  private async follow({ sampleRate, numberOfChannels }: AudioData): Promise<void> {
    const { writer, bitrate, warn } = this.options;
    this.rate = sampleRate;
    this.channels = numberOfChannels;
    if (!writer.isOpen) assign(writer.options, { rate: sampleRate, ch: numberOfChannels });
    const plain: AudioEncoderConfig = { codec: 'opus', sampleRate, numberOfChannels, bitrate };
    const full = { ...plain, opus: MUSIC };
    const isFull = await AudioEncoder.isConfigSupported(full).then(
      ({ supported }) => supported,
      () => false,
    );
    for (const config of isFull ? [full, plain] : [plain]) {
      try {
        this.encoder.configure(config);
        return;
      } catch (failure) {
        if (config === plain) warn(messageOf(failure));
      }
    }
  }
}
