import { beforeEach, expect, it, vi } from 'vitest';
import { MkvLive } from './matroska-writer';
import { SoundEncoder } from './sound-encoder';

const PIECE = 10_000;
const PACKET = 20_000;

interface Callbacks {
  output(packet: object): void;
  error(failure: Error): void;
}

/** Like a browser's, it dates its packets by the first piece and by what it has been given since. */
class Encoder {
  static latest: Encoder;
  static readonly isConfigSupported = async () => ({ supported: true });
  state = 'unconfigured';
  private held: number[] = [];
  private time: number | undefined;

  constructor(private readonly callbacks: Callbacks) {
    Encoder.latest = this;
  }

  get encodeQueueSize(): number {
    return this.held.length;
  }

  configure(): void {
    this.state = 'configured';
  }

  encode({ timestamp }: { timestamp: number }): void {
    this.time ??= timestamp;
    this.held.push(timestamp);
  }

  /** Encodes what it has been given. */
  work(): void {
    const pieces = PACKET / PIECE;
    while (this.held.length >= pieces) {
      this.held.splice(0, pieces);
      this.callbacks.output({ timestamp: this.time, duration: PACKET, byteLength: 1, copyTo() {} });
      this.time = (this.time ?? 0) + PACKET;
    }
  }

  fail(): void {
    this.state = 'closed';
    this.held = [];
    this.callbacks.error(new Error('Broken'));
  }

  close(): void {
    this.state = 'closed';
  }
}

let controller: ReadableStreamDefaultController<object>;
/** When the stream's latest sound plays, in milliseconds of the fake clock. */
let heardAt = 0;
/** The longest silence in the stream, in milliseconds. */
let hole = 0;

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('AudioEncoder', Encoder);
  const writer = new MkvLive({ vcodec: 'V_VP9', W: 1280, H: 720, rate: 48_000, ch: 2, out() {} });
  writer.video(new Uint8Array(1), true, performance.now() * 1000);
  vi.spyOn(writer, 'audio').mockImplementation((_, time) => {
    const start = Math.round(time / 1000);
    expect(start).toBeGreaterThanOrEqual(heardAt);
    if (heardAt > 0) hole = Math.max(hole, start - heardAt);
    heardAt = start;
    return true;
  });
  heardAt = 0;
  hole = 0;
  const stream = new ReadableStream({
    start(its) {
      controller = its;
    },
  }) as ReadableStream<AudioData>;
  new SoundEncoder({ stream, bitrate: 320_000, writer, warn() {} });
});

/** Lets the sound of so many milliseconds arrive, at once when the worker was busy for as long. */
async function hear(time: number, atOnce = false): Promise<void> {
  for (let passed = 0; passed < time; passed += PIECE / 1000) {
    if (!atOnce) vi.advanceTimersByTime(PIECE / 1000);
    const timestamp = performance.now() * 1000;
    controller.enqueue({
      timestamp,
      duration: PIECE,
      numberOfFrames: 480,
      sampleRate: 48_000,
      numberOfChannels: 2,
      close() {},
    });
    // The encoder works beside the worker, and gets nothing done while that hands it a backlog.
    if (!atOnce) {
      await vi.advanceTimersByTimeAsync(0);
      Encoder.latest.work();
    }
  }
  await vi.advanceTimersByTimeAsync(0);
}

const lag = () => Math.abs(performance.now() - heardAt);

it.each([
  ['a worker that was busy', 20, () => vi.advanceTimersByTime(6000), () => hear(6000, true)],
  ['sound that got lost', 3020, () => vi.advanceTimersByTime(3000), () => {}],
  ['an encoder that failed', 1100, () => Encoder.latest.fail(), () => {}],
])('keeps up with the pictures after %s', async (_, longestHole, disturb, catchUp) => {
  await hear(3000);
  expect(lag()).toBeLessThan(60);
  for (let times = 0; times < 3; times++) {
    disturb();
    await catchUp();
    await hear(5000);
    expect(lag()).toBeLessThan(90);
  }
  expect(hole).toBeLessThanOrEqual(longestHole);
});
