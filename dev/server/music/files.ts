/** Gives the songs as files: made when they are first asked for, then kept in the project's cache folder. */
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync } from 'node:fs';
import { readdir, readFile, rename, rm, stat, writeFile } from 'node:fs/promises';
import { availableParallelism } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { Worker } from 'node:worker_threads';
import { type Song, songs } from './catalogue';
import { flacFile } from './flac';
import { type StemName, stemNames } from './render';
import type { RenderJob } from './worker';

const here = import.meta.dirname;
const cache = join(here, '../../../.cache/music');

/** Another folder for each version of the music's code, so that a change is heard at once. */
function versionOf(folder: string): string {
  const hash = createHash('sha256');
  for (const name of readdirSync(folder).sort())
    if (/\.m?[jt]s$/.test(name) && !name.endsWith('.test.ts')) hash.update(readFileSync(join(folder, name)));
  return hash.digest('hex').slice(0, 12);
}

const folder = join(cache, versionOf(here));

/** A third of the processor at most: the program wants to play meanwhile. */
const places = Math.max(1, Math.floor(availableParallelism() / 3));
let busy = 0;
const waiting: (() => void)[] = [];

async function inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
  if (busy < places) busy += 1;
  else await new Promise<void>((resolve) => waiting.push(resolve));
  try {
    return await work();
  } finally {
    const next = waiting.shift();
    if (next === undefined) busy -= 1;
    else next();
  }
}

function runWorker(job: RenderJob): Promise<void> {
  return new Promise((resolve, reject) => {
    const worker = new Worker(join(here, 'thread.mjs'), { workerData: job, execArgv: [] });
    worker.once('error', reject);
    worker.once('exit', (code) =>
      code === 0 ? resolve() : reject(new Error(`Rendering ${job.song.title} ended with code ${code}`)),
    );
  });
}

const codeOf = (error: unknown): unknown =>
  error instanceof Error && 'code' in error ? error.code : undefined;

/** Whether the process that holds a lock is gone, or has held it for longer than any song takes. */
async function isAbandoned(lock: string): Promise<boolean> {
  try {
    const [owner, { mtimeMs }] = await Promise.all([readFile(lock, 'utf8'), stat(lock)]);
    if (Date.now() - mtimeMs > 180_000) return true;
    if (owner !== '') process.kill(Number(owner), 0);
    return false;
  } catch (error) {
    return codeOf(error) === 'ESRCH';
  }
}

/**
 * Makes a file unless it is there. The lock only saves other processes the same work: should two ever make the
 * same file, each writes its own and the last one to finish replaces the other's equal one.
 */
async function makeOnce(path: string, make: () => Promise<void>): Promise<void> {
  const lock = `${path}.lock`;
  while (!existsSync(path)) {
    try {
      await writeFile(lock, String(process.pid), { flag: 'wx' });
    } catch (error) {
      if (codeOf(error) !== 'EEXIST') throw error;
      if (await isAbandoned(lock)) await rm(lock, { force: true });
      else await sleep(50);
      continue;
    }
    try {
      if (!existsSync(path)) await make();
    } finally {
      await rm(lock, { force: true });
    }
  }
}

const running = new Map<string, Promise<void>>();

/** The path of a song's finished file, or of one of its stems; all four stems are made together. */
export async function songFile(song: Song, stem?: StemName): Promise<string> {
  // For tests: a song takes seconds to make, a tone of its length next to nothing.
  if (process.env['KAVORON_PRACTICE_TONES'] === '1') {
    // Neighbours in the library differ: two equal tones can cancel each other out in a mix.
    const pitch = Math.floor(songs.indexOf(song) / 2) % 2 === 0 ? 440 : 660;
    return clipFile({ seconds: song.durationMs / 1000, pitch });
  }
  mkdirSync(folder, { recursive: true });
  const pathOf = (name: string) => join(folder, `${song.id}${name}.flac`);
  const stems = {
    vocals: pathOf('.vocals'),
    drums: pathOf('.drums'),
    bass: pathOf('.bass'),
    other: pathOf('.other'),
  };
  // The stems are finished when the last one is.
  const proof = stem === undefined ? pathOf('') : stems[stemNames[stemNames.length - 1] ?? 'other'];
  if (!existsSync(proof)) {
    const target = stem === undefined ? proof : stems;
    const work =
      running.get(proof) ??
      makeOnce(proof, () => inTurn(() => runWorker({ song, target }))).finally(() => running.delete(proof));
    running.set(proof, work);
    await work;
  }
  return stem === undefined ? proof : stems[stem];
}

/** Removes what older versions of the music left behind. */
async function tidy(): Promise<void> {
  for (const name of await readdir(cache)) {
    const path = join(cache, name);
    const { mtimeMs } = await stat(path);
    if (path !== folder && Date.now() - mtimeMs > 3_600_000) await rm(path, { recursive: true, force: true });
  }
}

/** Makes all songs in the background, and leaves a place free for a song that somebody wants to hear now. */
export async function renderAll(): Promise<void> {
  mkdirSync(folder, { recursive: true });
  await tidy();
  const left = [...songs];
  const lane = async () => {
    for (let song = left.shift(); song !== undefined; song = left.shift()) await songFile(song);
  };
  await Promise.all(Array.from({ length: Math.max(1, places - 1) }, lane));
}

export interface Clip {
  readonly seconds: number;
  /** In Hz; 440 unless given. */
  readonly pitch?: number;
  readonly title?: string;
}

/** A short tone as a playable file, made in a few milliseconds, for tests that only need something to play. */
export async function clipFile({ seconds, pitch = 440, title = 'Clip' }: Clip): Promise<string> {
  const name = createHash('sha256')
    .update(JSON.stringify([seconds, pitch, title]))
    .digest('hex')
    .slice(0, 16);
  const path = join(folder, `clip-${name}.flac`);
  if (existsSync(path)) return path;
  mkdirSync(folder, { recursive: true });
  const samples = new Int16Array(Math.round(seconds * 44100));
  for (let i = 0; i < samples.length; i++) {
    const fade = Math.min(1, i / 400, (samples.length - i) / 400);
    samples[i] = Math.round(8000 * fade * Math.sin((2 * Math.PI * pitch * i) / 44100));
  }
  const unfinished = `${path}.${process.pid}.${performance.now()}.part`;
  await writeFile(unfinished, flacFile(samples, samples, { title, artist: 'Kavoron' }));
  await rename(unfinished, path);
  return path;
}
