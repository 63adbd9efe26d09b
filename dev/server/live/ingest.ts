/** A broadcast that comes from the program in pieces: joined by their numbers, checked, and turned into a live stream. */

import { randomUUID } from 'node:crypto';
import type { Account } from '../accounts';
import type { Content } from '../content';
import { keep } from '../world';
import { Conversion, hasFfmpeg } from './conversion';
import { filmContent, finishedSegments } from './film';
import { MatroskaReader } from './matroska-reader';

export interface SongReport {
  /** When it came, in Unix milliseconds. */
  at: number;
  track: string | null;
  playing: boolean;
  position_ms: number;
  duration_ms: number;
  screen: boolean;
  cam: boolean;
  title: string;
}

/** In milliseconds. The program tries a piece for some seconds before it gives it up. */
const LONGEST_GAP = 12_000;
/** Then the program is gone, without a word. */
const LONGEST_SILENCE = 30_000;
/** In milliseconds. Who watches asks more often than that. */
const GONE_AFTER = 20_000;

export class ProgramBroadcast {
  readonly sid = randomUUID();
  readonly startedAt = Date.now();
  readonly stream = new MatroskaReader();
  /** Why it ended; empty for the DJ's own end. */
  end: string | undefined;
  /** How many pieces never came. */
  lost = 0;
  /** When each viewer has asked for it last. */
  private readonly askedAt = new Map<string, number>();
  private next = 0;
  private waiting = new Map<number, Buffer>();
  private gapSince: number | undefined;
  private conversion: Conversion | undefined;
  /** A browser's recorder may begin with a piece that doesn't say yet what the stream holds. */
  private unconverted: Buffer[] = [];
  private silence: NodeJS.Timeout | undefined;

  constructor(
    readonly title: string,
    readonly quality: string,
    readonly codec: string,
  ) {
    this.listen();
  }

  get viewers(): number {
    return [...this.askedAt.values()].filter((time) => Date.now() - time < GONE_AFTER).length;
  }

  watchedBy(viewer: string): void {
    this.askedAt.set(viewer, Date.now());
  }

  get copiesVideo(): boolean {
    return this.stream.video?.codec === 'V_MPEG4/ISO/AVC';
  }

  get speed(): number {
    return this.conversion?.speed ?? 1;
  }

  /** What ffmpeg has found wrong with the stream. */
  get warnings(): readonly string[] {
    return this.conversion?.warnings ?? [];
  }

  /** Takes a piece; one that comes again has been received before its answer got lost. */
  take(seq: number, bytes: Buffer): void {
    this.listen();
    if (seq >= this.next) this.waiting.set(seq, bytes);
    for (;;) {
      const piece = this.waiting.get(this.next);
      if (!piece) break;
      this.waiting.delete(this.next++);
      this.gapSince = undefined;
      this.join(piece);
    }
    if (this.waiting.size === 0) return;
    this.gapSince ??= Date.now();
    if (Date.now() - this.gapSince < LONGEST_GAP) return;
    const next = Math.min(...this.waiting.keys());
    this.lost += next - this.next;
    this.next = next;
    this.stream.skip();
    this.take(next, this.waiting.get(next) ?? bytes);
  }

  async isReady(): Promise<boolean> {
    if (!this.conversion) return this.stream.tracks.size > 0 && finishedSegments(this.startedAt) > 1;
    return (await this.conversion.segments()).length > 1;
  }

  /** 'live.m3u8', and what that names. */
  file(name: string): Promise<Content> {
    return this.conversion?.file(name) ?? filmContent(this.startedAt, name);
  }

  async stop(reason = ''): Promise<void> {
    if (this.end !== undefined) return;
    this.end = reason;
    clearTimeout(this.silence);
    await this.conversion?.end();
    this.conversion?.remove();
  }

  private join(piece: Buffer): void {
    try {
      this.stream.push(piece);
    } catch (failure) {
      void this.stop(`Der Stream ist nicht lesbar: ${failure instanceof Error ? failure.message : failure}`);
      return;
    }
    if (!hasFfmpeg()) return;
    this.unconverted.push(piece);
    if (!this.stream.video) return;
    this.conversion ??= new Conversion(Date.now() - this.stream.time, this.copiesVideo);
    for (const bytes of this.unconverted.splice(0)) this.conversion.write(bytes);
  }

  private listen(): void {
    clearTimeout(this.silence);
    this.silence = setTimeout(() => this.stop('Es kam nichts mehr an.'), LONGEST_SILENCE);
    this.silence.unref();
  }
}

/** The latest broadcast of the account from the program, which may have ended, and what was said of its songs. */
export const fromProgram = keep((_: Account): { broadcast?: ProgramBroadcast; reports: SongReport[] } => ({
  reports: [],
}));

/** The account's broadcast from the program, while it runs. */
export function programBroadcast(account: Account): ProgramBroadcast | undefined {
  const { broadcast } = fromProgram(account);
  return broadcast?.end === undefined ? broadcast : undefined;
}
