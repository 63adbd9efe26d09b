/** What the server has of a song's lyrics, and how far this device moves them. */
import type { TrackName } from '../../../shared/records';
import { isTrackName, splitArtistTitle } from '../../../shared/track-name';
import { page } from '../../core/page';
import { isNoNews, route } from '../../core/request';
import { readText, writeText } from '../../core/storage';
import { parseTimedLines, type TimedLine } from './timed-lyrics';

/** Before a line; not every server writes times that can be read. */
const STAMPS = /^(?:\s*\[[\d:.]+\])+\s*/gm;

export interface SongLyrics {
  lines: readonly TimedLine[];
  /** Stands in where no line has a time; empty when there are no lyrics. */
  plain: string;
}

interface LyricsReply {
  found: boolean;
  syncedLyrics: string | null;
  plainLyrics: string | null;
}

/** How the server's lyrics routes name a song: by its track, whose length they know, or by title and artist. */
export function identityOf(name: TrackName): Record<string, string> {
  if (isTrackName(name)) return { track: name };
  const { artist, title } = splitArtistTitle(name);
  return { title, artist };
}

export const identityQuery = (name: TrackName): string =>
  Object.entries(identityOf(name))
    .map(([field, value]) => route`${field}=${value}`)
    .join('&');

/** Fails when the server doesn't answer, or says nothing of the lyrics. */
export async function fetchLyrics(name: TrackName): Promise<SongLyrics> {
  const reply = await page.request<LyricsReply>(`/api/lyrics?${identityQuery(name)}`);
  if (isNoNews(reply)) throw new Error(reply.error);
  if (!reply.ok || !reply.found) return { lines: [], plain: '' };
  const synced = reply.syncedLyrics ?? '';
  const lines = parseTimedLines(synced);
  return { lines, plain: lines.length > 0 ? '' : reply.plainLyrics || synced.replace(STAMPS, '') };
}

const offsetKey = (name: TrackName | null) => `kavoron_lyr_off_${name ?? ''}`;

/** In milliseconds; a positive offset shows the lyrics earlier. */
export const lyricsOffset = (name: TrackName | null): number =>
  Number.parseInt(readText(offsetKey(name)) ?? '', 10) || 0;

export function storeLyricsOffset(name: TrackName | null, offset: number): void {
  writeText(offsetKey(name), offset ? String(offset) : null);
}
