/**
 * Runs in a worker of the program's page, in place of the one that makes a broadcast's picture: sends a moving picture and
 * the page's sound through the encoder of broadcasts, and the pieces to the server.
 */
import {
  type EncoderReport,
  type EncoderSetup,
  encStart,
  type StreamPiece,
} from '../../src/page/live/live-stream/worker-encoder';

export interface Job extends Pick<EncoderSetup, 'vcfg' | 'vcodec'> {
  /** It ends with so many pieces of a second each; a busy computer takes longer to begin. */
  pieces: number;
  /** Where the pieces go; their number is put behind it. */
  address: string;
  token: string;
  /** With this piece the encoder fails. */
  failsAt?: number;
}

type SoundingJob = Job & Pick<EncoderSetup, 'audio' | 'rate'>;

/** The same pictures for somebody else, who takes them as a track. */
export interface FilmJob extends Pick<Job, 'vcfg'> {
  seconds: number;
  out: WritableStream<VideoFrame>;
}

const RATE_OF_PICTURES = 30;

function paint(canvas: OffscreenCanvas, now: number): void {
  const g = canvas.getContext('2d', { alpha: false });
  if (!g) throw new Error('There is no canvas');
  g.fillStyle = '#102030';
  g.fillRect(0, 0, canvas.width, canvas.height);
  g.fillStyle = `hsl(${now / 10} 80% 60%)`;
  g.fillRect((now / 4) % canvas.width, 100, 120, 120);
}

/** Paints thirty pictures a second. */
async function film(
  vcfg: VideoEncoderConfig,
  take: (frame: VideoFrame, now: number) => void,
  isOver: (seconds: number) => boolean,
): Promise<void> {
  const canvas = new OffscreenCanvas(vcfg.width, vcfg.height);
  const startedAt = performance.now();
  for (let picture = 0; !isOver(picture / RATE_OF_PICTURES); picture++) {
    const now = performance.now();
    paint(canvas, now);
    take(new VideoFrame(canvas, { timestamp: Math.round(now * 1000) }), now);
    const next = startedAt + ((picture + 1) * 1000) / RATE_OF_PICTURES;
    await new Promise((resolve) => setTimeout(resolve, next - performance.now()));
  }
}

async function broadcast({ pieces, address, token, failsAt, ...job }: SoundingJob) {
  const { vcfg } = job;
  const { port1, port2 } = new MessageChannel();
  const uploads: Promise<unknown>[] = [];
  port2.onmessage = ({ data: { seq, blob } }: MessageEvent<StreamPiece>) => {
    if (seq === failsAt) failEncoder();
    const headers = { Authorization: `Bearer ${token}` };
    uploads.push(
      fetch(`${address}${seq}`, { method: 'POST', headers, body: blob }).then((reply) => reply.json()),
    );
  };
  const reports: EncoderReport[] = [];
  const setup = { ...job, abr: 320_000, port: port1 };
  const size = { W: vcfg.width, H: vcfg.height, fps: RATE_OF_PICTURES };
  const encoder = encStart(setup, size, (report) => reports.push(report));
  const take = (frame: VideoFrame, now: number) => {
    encoder?.encFrame(frame, now);
    frame.close();
    encoder?.encTick(now);
  };
  await film(vcfg, take, () => !encoder || uploads.length >= pieces);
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

async function show({ out, vcfg, seconds }: FilmJob): Promise<void> {
  const writer = out.getWriter();
  await film(
    vcfg,
    (frame) => void writer.write(frame),
    (passed) => passed >= seconds,
  );
  await writer.close();
}

self.onmessage = async ({ data }: MessageEvent<SoundingJob | FilmJob>) =>
  self.postMessage(await ('out' in data ? show(data) : broadcast(data)));
