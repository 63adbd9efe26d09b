/** Makes an HLS stream of a broadcast while that comes in, with ffmpeg; its files lie in a folder of their own. */

import { type ChildProcessWithoutNullStreams, spawn, spawnSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { bytesContent, type Content, textContent } from '../content';
import { Refusal } from '../routing';
import { SEGMENT_SECONDS } from './film';

/** How many segments a player finds in the playlist. */
const LISTED = 6;
/** What it says of its own sound and files, whose times it rounds. */
const OWN_OUTPUT = /^\[(aac|mp4|hls) @/;

let found: boolean | undefined;

export function hasFfmpeg(): boolean {
  found ??= spawnSync('ffmpeg', ['-version']).status === 0;
  return found;
}

const options = (copiesVideo: boolean) => [
  '-hide_banner',
  '-loglevel',
  'warning',
  '-progress',
  'pipe:1',
  '-analyzeduration',
  '1000000',
  '-f',
  'matroska',
  '-i',
  'pipe:0',
  ...(copiesVideo
    ? ['-c:v', 'copy']
    : [
        '-c:v',
        'libx264',
        '-preset',
        'veryfast',
        '-pix_fmt',
        'yuv420p',
        '-force_key_frames',
        'expr:gte(t,n_forced*2)',
      ]),
  // The sound's times are tied to the picture's clock, and step where that is done anew.
  '-c:a',
  'aac',
  '-b:a',
  '192k',
  '-ar',
  '48000',
  '-af',
  'aresample=async=1000',
  '-f',
  'hls',
  '-hls_time',
  `${SEGMENT_SECONDS}`,
  '-hls_list_size',
  '0',
  '-hls_segment_type',
  'fmp4',
  '-hls_segment_filename',
  '%d.m4s',
  'all.m3u8',
];

export class Conversion {
  /** What ffmpeg has found wrong with the stream, line by line. */
  readonly warnings: string[] = [];
  /** How many times faster than the stream it is. */
  speed = 1;
  private readonly folder = mkdtempSync(join(tmpdir(), 'broadcast-'));
  private readonly process: ChildProcessWithoutNullStreams;

  /** `startedAt` is when the first picture was made, in Unix milliseconds. */
  constructor(
    readonly startedAt: number,
    readonly copiesVideo: boolean,
  ) {
    this.process = spawn('ffmpeg', options(copiesVideo), { cwd: this.folder });
    this.process.stdin.on('error', () => {});
    createInterface(this.process.stderr).on('line', (line) => {
      if (!OWN_OUTPUT.test(line)) this.warnings.push(line);
    });
    this.process.stdout.on('data', (text: Buffer) => {
      const speed = Number(/speed=\s*([\d.]+)x/.exec(String(text))?.[1]);
      if (speed) this.speed = speed;
    });
    // A server that is done doesn't wait for it; without a server it ends by itself.
    this.process.unref();
    for (const pipe of this.process.stdio) if (pipe instanceof Socket) pipe.unref();
    process.once('exit', this.killAndRemove);
  }

  write(bytes: Buffer): void {
    this.process.stdin.write(bytes);
  }

  /** Completes when the last segment is written. */
  async end(): Promise<void> {
    const ended = new Promise((resolve) => this.process.once('close', resolve));
    this.process.stdin.end();
    if (this.process.exitCode === null) await ended;
  }

  private readonly killAndRemove = () => {
    this.process.kill('SIGKILL');
    rmSync(this.folder, { recursive: true, force: true });
  };

  remove(): void {
    process.off('exit', this.killAndRemove);
    this.killAndRemove();
  }

  /** The finished segments: how long each is, in seconds, and its file. */
  async segments(): Promise<{ seconds: number; name: string }[]> {
    const playlist = await readFile(join(this.folder, 'all.m3u8'), 'utf8').catch(() => '');
    return [...playlist.matchAll(/^#EXTINF:([\d.]+),\n(\d+\.m4s)$/gm)].map(([, seconds, name = '']) => ({
      seconds: Number(seconds),
      name,
    }));
  }

  async file(name: string): Promise<Content> {
    if (name === 'live.m3u8') return textContent(await this.playlist(), 'application/vnd.apple.mpegurl');
    if (!/^(init\.mp4|\d+\.m4s)$/.test(name)) throw new Refusal('Diesen Teil der Sendung gibt es nicht', 404);
    const bytes = await readFile(join(this.folder, name)).catch(() => {
      throw new Refusal('Diesen Teil der Sendung gibt es nicht', 404);
    });
    return bytesContent(bytes, name === 'init.mp4' ? 'video/mp4' : 'video/iso.segment');
  }

  private async playlist(): Promise<string> {
    const segments = await this.segments();
    let time = this.startedAt;
    const entries = segments.map(({ seconds, name }) => {
      const date = new Date(time).toISOString();
      time += seconds * 1000;
      return [`#EXT-X-PROGRAM-DATE-TIME:${date}`, `#EXTINF:${seconds.toFixed(3)},`, name];
    });
    const first = Math.max(0, segments.length - LISTED);
    const longest = Math.max(SEGMENT_SECONDS, ...segments.map(({ seconds }) => Math.round(seconds)));
    return [
      '#EXTM3U',
      '#EXT-X-VERSION:7',
      `#EXT-X-TARGETDURATION:${longest}`,
      `#EXT-X-MEDIA-SEQUENCE:${first}`,
      '#EXT-X-MAP:URI="init.mp4"',
      ...entries.slice(first).flat(),
      '',
    ].join('\n');
  }
}
