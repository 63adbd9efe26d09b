/** Keeps whole audio files on the PC, so that a track that was heard or prefetched starts and seeks at once. */
import { createHash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { type FileHandle, mkdir, open, readdir, rm, stat, utimes } from 'node:fs/promises';
import { join } from 'node:path';
import type { MediaCacheInfo, TrackName } from '../../shared/records';
import { renameWhenFree } from '../system/rename-file';
import { saveBody } from '../system/save-body';

const MEDIA_CACHE_MAX = 1024 ** 3;
const PREFETCHED_AT_ONCE = 3;
/** Whoever asks again for a stalled file later must not wait for it. */
const LONGEST_DOWNLOAD_MS = 15 * 60_000;
const PART = '.part';
/** How much of the cache stays when the disk is full. */
const SHARE_ON_FULL_DISK = 0.75;

export interface Track {
  /** Keeps the accounts on one PC apart; the server knows the user by the token alone. */
  userId: string;
  name: TrackName;
  token: string;
}

interface Download {
  arriving: Promise<string>;
  end: AbortController;
}

interface CacheFile {
  path: string;
  size: number;
  usedAt: number;
}

export interface MediaCacheOptions {
  folder: string;
  /** Asks the server for the track's whole file, until the signal ends the request. */
  fetchTrack: (track: Track, end: AbortSignal) => Promise<Response>;
  maxBytes?: number;
}

/** The name's extension in lower case; ".mp3" when it has none. */
export function audioExtension(name: TrackName): string {
  const file = name.slice(Math.max(name.lastIndexOf('/'), name.lastIndexOf('\\')) + 1);
  const dot = file.lastIndexOf('.');
  if (dot <= 0) return '.mp3';
  const extension = file.slice(dot).toLowerCase();
  return extension.replace(/[^.a-z0-9]/g, '');
}

/** An error page or a refusal can come with a good status; kept in a song's place it would stay silent for ever. */
export function holdsSound({ headers }: Response): boolean {
  return !/^(?:text\/|application\/(?:json|xml|xhtml))/i.test(headers.get('Content-Type') ?? '');
}

const isDiskFull = (failure: unknown) =>
  failure instanceof Error && 'code' in failure && failure.code === 'ENOSPC';

export class MediaCache {
  private readonly folder: string;
  private readonly fetchTrack: MediaCacheOptions['fetchTrack'];
  private readonly maxBytes: number;
  /** The running downloads by the path of the file that they make. */
  private readonly inflight = new Map<string, Download>();
  /** Those that begin in a moment. */
  private readonly coming = new Map<string, ReturnType<typeof setTimeout>>();
  private isHeldBack = false;
  /** The downloads that wait for that to end. */
  private held: (() => void)[] = [];
  /** Ends with the last prefetch that was asked for: they never compete for the line. */
  private prefetchChain: Promise<unknown> = Promise.resolve();

  constructor({ folder, fetchTrack, maxBytes = MEDIA_CACHE_MAX }: MediaCacheOptions) {
    this.folder = folder;
    this.fetchTrack = fetchTrack;
    this.maxBytes = maxBytes;
  }

  /** While a song loads, the line is its own: no other download begins. */
  holdBack(isHeldBack: boolean): void {
    this.isHeldBack = isHeldBack;
    if (!isHeldBack) for (const begin of this.held.splice(0)) begin();
  }

  /** Opens the track's file, if the cache holds it, and notes its use. */
  async openTrack(track: Track): Promise<FileHandle | undefined> {
    const path = this.pathOf(track);
    const file = await open(path).catch(() => undefined);
    const now = new Date();
    if (file) await utimes(path, now, now).catch(() => {});
    return file;
  }

  /** Completes with the path of the track's file, downloaded unless it is there or on its way. */
  cacheTrack(track: Track): Promise<string> {
    const path = this.pathOf(track);
    const running = this.inflight.get(path);
    if (running) return running.arriving;
    const end = new AbortController();
    const limit = setTimeout(() => end.abort(), LONGEST_DOWNLOAD_MS);
    const arriving = this.findOrDownload(track, path, end.signal).finally(() => {
      clearTimeout(limit);
      this.inflight.delete(path);
    });
    this.inflight.set(path, { arriving, end });
    return arriving;
  }

  /** Caches a track that a page plays, a little later, unless the page has left it by then. */
  cacheLater(track: Track, delay: number): void {
    const path = this.pathOf(track);
    if (this.coming.has(path)) return;
    const begin = () => {
      this.coming.delete(path);
      this.cacheTrack(track).catch(() => {});
    };
    this.coming.set(path, setTimeout(begin, delay));
  }

  /** The page went on to another track, which needs the line more than this one's file. */
  leave(track: Track): void {
    const path = this.pathOf(track);
    clearTimeout(this.coming.get(path));
    this.coming.delete(path);
    this.inflight.get(path)?.end.abort();
  }

  /** Drops a track's file, which turned out to be broken. */
  async forget(track: Track): Promise<void> {
    await remove(this.pathOf(track));
  }

  prefetch(tracks: readonly Track[]): void {
    for (const track of tracks.slice(0, PREFETCHED_AT_ONCE)) {
      this.prefetchChain = this.prefetchChain.then(() => this.prefetchTrack(track)).catch(() => {});
    }
  }

  /** Begins after the song that plays has been fetched: a slow line is just enough for that and the player. */
  private async prefetchTrack(track: Track): Promise<void> {
    await Promise.allSettled(Array.from(this.inflight.values(), ({ arriving }) => arriving));
    await this.cacheTrack(track);
  }

  async info(): Promise<MediaCacheInfo> {
    const files = await this.files();
    return { count: files.length, bytes: totalSize(files) };
  }

  async clear(): Promise<void> {
    for (const path of await this.paths()) {
      if (!this.isArriving(path)) await remove(path);
    }
  }

  private pathOf({ userId, name }: Track): string {
    const digest = createHash('sha1').update(`${userId}/${name}`).digest('hex');
    return join(this.folder, digest + audioExtension(name));
  }

  /** Or until nobody wants the track any more: who comes back to it must not wait for what has been given up. */
  private untilLineIsFree(end: AbortSignal): Promise<void> {
    return new Promise((begin) => {
      this.held.push(begin);
      end.addEventListener('abort', () => begin());
    });
  }

  private async findOrDownload(track: Track, path: string, end: AbortSignal): Promise<string> {
    if (existsSync(path)) return path;
    await mkdir(this.folder, { recursive: true });
    if (this.isHeldBack) await this.untilLineIsFree(end);
    end.throwIfAborted();
    const response = await this.fetchTrack(track, end);
    if (!holdsSound(response)) {
      await response.body?.cancel();
      throw new Error('kein Ton');
    }
    const part = path + PART;
    try {
      const size = await saveBody(response, part);
      const promised = Number(response.headers.get('Content-Length'));
      if (size === 0 || (promised && promised !== size)) throw new Error('unvollständig');
      await renameWhenFree(part, path);
    } catch (failure) {
      await remove(part);
      // Other programs may have filled the disk: without room, nothing would ever be cached again.
      await this.trim(isDiskFull(failure) ? SHARE_ON_FULL_DISK : 1);
      throw failure;
    }
    await this.trim();
    return path;
  }

  /** Deletes what was not heard for the longest time until the rest fits, and what broken-off starts left. */
  private async trim(share = 1): Promise<void> {
    for (const path of await this.paths()) {
      if (path.endsWith(PART) && !this.isArriving(path)) await remove(path);
    }
    const files = await this.files();
    let bytes = totalSize(files);
    const wanted = Math.min(this.maxBytes, bytes * share);
    for (const { path, size } of files.toSorted((a, b) => a.usedAt - b.usedAt)) {
      if (bytes <= wanted) return;
      if (await remove(path)) bytes -= size;
    }
  }

  private isArriving(path: string): boolean {
    return path.endsWith(PART) && this.inflight.has(path.slice(0, -PART.length));
  }

  /** Everything in the folder; nothing while it can't be read. */
  private async paths(): Promise<string[]> {
    const names = await readdir(this.folder).catch(() => []);
    return names.map((name) => join(this.folder, name));
  }

  /** The complete files. */
  private async files(): Promise<CacheFile[]> {
    const complete = (await this.paths()).filter((path) => !path.endsWith(PART));
    const files = complete.map(async (path) => {
      const stats = await stat(path).catch(() => undefined);
      return stats ? [{ path, size: stats.size, usedAt: stats.mtimeMs }] : [];
    });
    return (await Promise.all(files)).flat();
  }
}

const totalSize = (files: readonly CacheFile[]): number => files.reduce((sum, { size }) => sum + size, 0);

/** Says whether the file is gone; on Windows one that another program holds open stays. */
const remove = (path: string): Promise<boolean> =>
  rm(path, { force: true }).then(
    () => true,
    () => false,
  );
