/**
 * Carries the pieces of a broadcast to the server: several at once, so that a slow request doesn't hold up the others,
 * and each again until it has arrived. The server orders them by their numbers. It has no page access.
 */
import { wait } from '../../../shared/wait';
import type { StreamPiece } from './worker-encoder';

export interface UploadTarget {
  /** The server's id of the broadcast. */
  sid: string | number;
  /** The server's base address. */
  base: string;
  /** Says who sends. */
  hdr: Record<string, string>;
}

/** What the server answers to a piece. */
export interface IngestReply {
  ok: boolean;
  /** The broadcast is over; `error` says why. */
  ended: boolean;
  error: string;
  viewers: number;
  /** How many times faster than the stream the server converts it. */
  speed: number;
  /** The server passes the pictures on as they are. */
  copy: boolean;
  /** Milliseconds in which it has read the piece. */
  read_ms: number;
}

export type UploadReport =
  /** A piece has arrived, in so many milliseconds. */
  | { t: 'ok'; bytes: number; ms: number; d: Partial<IngestReply> }
  /** For how many seconds the oldest piece waits that isn't on its way yet. */
  | { t: 'lag'; lag: number }
  | { t: 'ended'; error?: string }
  /** A piece was given up, and viewers miss a second. */
  | { t: 'fail' };

const INFLIGHT = 3;
const TRIES = 5;
/** In milliseconds. A request without an answer would hold its place for minutes. */
const LONGEST_TRY = 15_000;
/** In milliseconds. Nobody waits for what is older, and it would fill the memory while the server is away. */
const OLDEST = 60_000;

export class PieceUpload {
  private waiting: StreamPiece[] = [];
  private underWay = 0;
  private readonly ended = new AbortController();

  constructor(
    private readonly target: UploadTarget,
    private readonly report: (message: UploadReport) => void,
  ) {}

  take(piece: StreamPiece): void {
    if (this.ended.signal.aborted) return;
    this.waiting.push(piece);
    while (this.waiting[0] && Date.now() - this.waiting[0].at > OLDEST) {
      this.waiting.shift();
      this.report({ t: 'fail' });
    }
    this.pump();
  }

  /** What hasn't arrived by now is dropped. */
  stop(): void {
    this.ended.abort();
    this.waiting = [];
  }

  private pump(): void {
    while (this.underWay < INFLIGHT) {
      const piece = this.waiting.shift();
      if (!piece) break;
      this.underWay++;
      void this.sendChunk(piece).finally(() => {
        this.underWay--;
        if (!this.ended.signal.aborted) this.pump();
      });
    }
    const [oldest] = this.waiting;
    this.report({ t: 'lag', lag: oldest ? Math.max(0, Date.now() - oldest.at) / 1000 : 0 });
  }

  private async sendChunk(piece: StreamPiece): Promise<void> {
    for (let attempt = 0; attempt < TRIES; attempt++) {
      const startedAt = performance.now();
      const reply = await this.post(piece);
      if (this.ended.signal.aborted) return;
      if (reply.ended) {
        this.stop();
        this.report({ t: 'ended', ...(reply.error && { error: reply.error }) });
        return;
      }
      if (reply.ok) {
        this.report({ t: 'ok', bytes: piece.blob.size, ms: performance.now() - startedAt, d: reply });
        return;
      }
      await wait(600 + 400 * attempt);
      if (this.ended.signal.aborted) return;
    }
    this.report({ t: 'fail' });
  }

  private async post({ seq, blob }: StreamPiece): Promise<Partial<IngestReply>> {
    const { sid, base, hdr } = this.target;
    try {
      const response = await fetch(`${base}/api/onair/ingest?sid=${encodeURIComponent(sid)}&seq=${seq}`, {
        method: 'POST',
        headers: { ...hdr, 'Content-Type': 'application/octet-stream' },
        body: blob,
        signal: AbortSignal.any([this.ended.signal, AbortSignal.timeout(LONGEST_TRY)]),
      });
      const reply = (await response.json()) as Partial<IngestReply> | null;
      return { ...reply, ok: response.ok && reply?.ok === true };
    } catch {
      return {};
    }
  }
}
