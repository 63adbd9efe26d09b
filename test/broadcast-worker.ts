/**
 * Runs in a worker of the program's page, in the studio's place: sends a moving picture and a tone through the encoder
 * of broadcasts, and the pieces to the server.
 */
import {
  type EncoderReport,
  type EncoderSetup,
  encStart,
  type StreamPiece,
} from '../src/page/live/live-stream/worker-encoder';

export interface Job extends Pick<EncoderSetup, 'vcfg' | 'vcodec'> {
  seconds: number;
  /** Where the pieces go; their number is put behind it. */
  address: string;
  token: string;
  /** Makes the encoder fail for a moment after so many seconds. */
  failsAt?: number;
}

const RATE = 48_000;
const SAMPLES = 480;
const TONE = 440;

/** A tone as a mixer's track gives it out: ten milliseconds a piece, on a clock of its own. */
function tone(seconds: number): ReadableStream<AudioData> {
  const startedAt = performance.now();
  let piece = 0;
  return new ReadableStream({
    async pull(stream) {
      const time = piece * 10;
      await new Promise((resolve) => setTimeout(resolve, startedAt + time + 10 - performance.now()));
      const data = Float32Array.from(
        { length: 2 * SAMPLES },
        (_, index) => 0.2 * Math.sin((2 * Math.PI * TONE * (piece * SAMPLES + (index % SAMPLES))) / RATE),
      );
      stream.enqueue(
        new AudioData({
          format: 'f32-planar',
          sampleRate: RATE,
          numberOfFrames: SAMPLES,
          numberOfChannels: 2,
          timestamp: 7_000_000 + time * 1000,
          data,
        }),
      );
      piece++;
      if (time > seconds * 1000) stream.close();
    },
  });
}

function paint(canvas: OffscreenCanvas, now: number): void {
  const g = canvas.getContext('2d', { alpha: false });
  if (!g) throw new Error('There is no canvas');
  g.fillStyle = '#102030';
  g.fillRect(0, 0, canvas.width, canvas.height);
  g.fillStyle = `hsl(${now / 10} 80% 60%)`;
  g.fillRect((now / 4) % canvas.width, 100, 120, 120);
}

async function broadcast({ seconds, address, token, failsAt, vcfg, vcodec }: Job) {
  const { port1, port2 } = new MessageChannel();
  const uploads: Promise<unknown>[] = [];
  port2.onmessage = ({ data: { seq, blob } }: MessageEvent<StreamPiece>) => {
    const headers = { Authorization: `Bearer ${token}` };
    uploads.push(
      fetch(`${address}${seq}`, { method: 'POST', headers, body: blob }).then((reply) => reply.json()),
    );
  };
  const reports: EncoderReport[] = [];
  const { width: W, height: H } = vcfg;
  const canvas = new OffscreenCanvas(W, H);
  const setup = { vcfg, vcodec, audio: tone(seconds), rate: RATE, abr: 320_000, port: port1 };
  const startedAt = performance.now();
  const encoder = encStart(setup, { W, H, fps: 30 }, (report) => reports.push(report));
  let hasFailed = false;
  while (encoder && performance.now() - startedAt < seconds * 1000) {
    const now = performance.now();
    if (failsAt && !hasFailed && now - startedAt > failsAt * 1000) {
      hasFailed = true;
      failEncoder();
    }
    paint(canvas, now);
    const frame = new VideoFrame(canvas, { timestamp: Math.round(now * 1000) });
    encoder.encFrame(frame, now);
    frame.close();
    encoder.encTick(now);
    await new Promise((resolve) => setTimeout(resolve, now + 1000 / 30 - performance.now()));
  }
  encoder?.encStop();
  return { reports, answers: await Promise.all(uploads) };
}

/** The open encoder reports an error, as when a graphics card is reset. */
let failEncoder = () => {};
const BrowserEncoder = VideoEncoder;
self.VideoEncoder = class extends BrowserEncoder {
  constructor(init: VideoEncoderInit) {
    super(init);
    failEncoder = () => {
      this.close();
      init.error(new DOMException('The encoder was reset'));
    };
  }
};

self.onmessage = async ({ data }: MessageEvent<Job>) => self.postMessage(await broadcast(data));
