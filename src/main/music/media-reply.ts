/** Answers the addresses of tracks: from the cache, or by passing the server's answer through. */
import type { FileHandle } from 'node:fs/promises';
import { messageOf } from '../../shared/message-of';
import type { TrackName } from '../../shared/records';
import { isStreamName } from '../../shared/track-name';
import { audioExtension, holdsSound, type MediaCache, type Track } from './audio-cache';
import { hideCovers } from './flac-covers';

/** By then the track plays, and its download no longer delays its start. */
const CACHE_AFTER_MS = 2500;
/** Large enough that the way from process to process costs little, small enough to stay light in memory. */
const PIECE_BYTES = 512 * 1024;

const MIME: Readonly<Record<string, string>> = {
  '.mp3': 'audio/mpeg',
  '.m4a': 'audio/mp4',
  '.aac': 'audio/aac',
  '.wav': 'audio/wav',
  '.flac': 'audio/flac',
  '.opus': 'audio/ogg',
  '.ogg': 'audio/ogg',
  '.webm': 'audio/webm',
};

function mediaType(name: TrackName): string {
  if (isStreamName(name)) return 'audio/mp4';
  return MIME[audioExtension(name)] ?? 'audio/mpeg';
}

/** Reads `<scheme>://track/<user id>/<track name>?token=<token>`. */
export function readMediaAddress(address: string): Track {
  const { pathname, searchParams } = new URL(address);
  const [userId = '0', ...name] = pathname.split('/').filter(Boolean).map(decodeURIComponent);
  return { userId, name: name.join('/'), token: searchParams.get('token') ?? '' };
}

type ByteRange = { first: number; last: number } | 'whole' | 'outside';

function readRange(header: string | null, size: number): ByteRange {
  const [, first = '', last = ''] = /bytes=(\d*)-(\d*)/.exec(header ?? '') ?? [];
  if (!first && !last) return 'whole';
  const range = first
    ? { first: Number(first), last: last ? Math.min(Number(last), size - 1) : size - 1 }
    : { first: Math.max(0, size - Number(last)), last: size - 1 };
  if (range.first >= size) return 'outside';
  return range.first <= range.last ? range : 'whole';
}

export interface MediaReplyOptions {
  cache: MediaCache;
  /** Asks the server for the track, or for the range of it that the header names. */
  fetchTrack: (track: Track, range: string | null) => Promise<Response>;
}

/** Whether the request is for the rest of a song that has begun. */
const continuesSong = (range: string | null) => /^bytes=0*[1-9]/.test(range ?? '');

export async function answerMedia(request: Request, options: MediaReplyOptions): Promise<Response> {
  const range = request.headers.get('Range');
  try {
    const track = readMediaAddress(request.url);
    const { searchParams } = new URL(request.url);
    // The page could not play what came before.
    if (searchParams.has('anew')) await options.cache.forget(track);
    // An analysis can wait, and leaves the line to the music.
    if (searchParams.has('cached')) await options.cache.cacheTrack(track);
    const file = await options.cache.openTrack(track);
    return file
      ? await serveFile(file, range, mediaType(track.name))
      : await passThrough(track, range, options);
  } catch (failure) {
    // A player takes every answer of this scheme for the rest of the song; only after a network error does it ask again.
    if (continuesSong(range)) return Response.error();
    const headers = { 'Access-Control-Allow-Origin': '*' };
    return new Response(`Fehler: ${messageOf(failure)}`, { status: 502, headers });
  }
}

async function passThrough(
  track: Track,
  range: string | null,
  { cache, fetchTrack }: MediaReplyOptions,
): Promise<Response> {
  cache.cacheLater(track, CACHE_AFTER_MS);
  const response = await fetchTrack(track, range);
  const { status, statusText, headers, body } = response;
  if ((response.ok && !holdsSound(response)) || (continuesSong(range) && status !== 206)) {
    await body?.cancel();
    throw new Error('kein Ton');
  }
  const beginsFlac = audioExtension(track.name) === '.flac' && !continuesSong(range);
  const sound = beginsFlac && body ? body.pipeThrough(hideCovers()) : body;
  const reply = new Response(sound, { status, statusText, headers });
  reply.headers.set('Access-Control-Allow-Origin', '*');
  reply.headers.set('Cache-Control', 'no-store');
  return reply;
}

async function serveFile(file: FileHandle, header: string | null, type: string): Promise<Response> {
  const { size } = await file.stat();
  const range = readRange(header, size);
  const headers = new Headers({
    'Content-Type': type,
    'Accept-Ranges': 'bytes',
    'Access-Control-Allow-Origin': '*',
    'Cache-Control': 'no-store',
  });
  if (range === 'outside') {
    await file.close();
    headers.set('Content-Range', `bytes */${size}`);
    return new Response(null, { status: 416, headers });
  }
  const { first, last } = range === 'whole' ? { first: 0, last: size - 1 } : range;
  headers.set('Content-Length', String(last + 1 - first));
  if (range !== 'whole') headers.set('Content-Range', `bytes ${first}-${last}/${size}`);
  return new Response(readPieces(file, first, last + 1), { status: range === 'whole' ? 200 : 206, headers });
}

/** Reads a piece only when the last one was taken, and closes the file at the end. */
function readPieces(file: FileHandle, start: number, end: number): ReadableStream<Uint8Array> {
  let position = start;
  return new ReadableStream({
    async pull(controller) {
      const wanted = Math.min(PIECE_BYTES, end - position);
      const { bytesRead, buffer } = await file.read(Buffer.allocUnsafeSlow(wanted), 0, wanted, position);
      position += bytesRead;
      if (bytesRead > 0) controller.enqueue(buffer.subarray(0, bytesRead));
      if (position < end && bytesRead > 0) return;
      await file.close();
      // A file that someone shortened meanwhile must not pass for the whole song.
      if (position < end) throw new Error('unvollständig');
      controller.close();
    },
    cancel: () => file.close(),
  });
}
