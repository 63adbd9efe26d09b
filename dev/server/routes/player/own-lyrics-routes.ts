/** Lyrics that a user wrote or pasted, and their alignment to the singing. */

import { setTimeout as wait } from 'node:timers/promises';
import { assign } from '../../../../src/shared/assign';
import { splitArtistTitle } from '../../../../src/shared/track-name';
import type { Account } from '../../accounts';
import type { Song } from '../../music/catalogue';
import { Refusal, routes } from '../../routing';
import { songNamed, timeStamp } from '../../sound';
import { keep } from '../../world';
import { findTrack } from '../music/library-routes';

/** The least time that an alignment spends in each state. */
const STATE_LASTS_MS = 4000;
const TIMED = /^\s*\[\d+:\d+/m;
const LONGEST = 20_000;

interface OwnLyrics {
  text: string;
  source: 'text' | 'lrc';
  sync?: 'queued' | 'working' | 'error';
  syncError?: string;
  /** The text with a time for each line. */
  timed?: string;
}

/** By artist and title, since that is how some players name a song. */
const kept = keep((_: Account) => new Map<string, OwnLyrics>());

export interface SongNames {
  artist: string;
  title: string;
}

const keyOf = ({ artist, title }: SongNames) => `${artist}\n${title}`.toLowerCase();

/** The song that a request names, by a file or by artist and title. */
export function namedSong(account: Account, field: (name: string) => string): SongNames {
  const track = field('track');
  return track
    ? splitArtistTitle(findTrack(account, track).name)
    : { artist: field('artist'), title: field('title') };
}

/** Section marks such as "[Refrain]" are not sung. */
const sungLines = (text: string): string[] =>
  text.split(/\r?\n/).filter((line) => line.trim() !== '' && !/^\s*\[[^\]]*\]\s*$/.test(line));

/** What the lyrics route answers for a song with own lyrics. */
export function ownLyricsReply(account: Account, song: SongNames): Record<string, unknown> | undefined {
  const own = kept(account).get(keyOf(song));
  return (
    own && {
      found: true,
      own: true,
      syncing: own.sync === 'queued' || own.sync === 'working',
      syncedLyrics: own.timed ?? null,
      plainLyrics: sungLines(own.text).join('\n'),
    }
  );
}

/** Spreads the lines over the places where the song is sung. */
function align(own: OwnLyrics, song: Song): string {
  const lines = sungLines(own.text);
  return lines
    .map((line, index) => {
      const sung = song.lyrics[Math.floor((index * song.lyrics.length) / lines.length)];
      return `[${timeStamp(sung?.startMs ?? 0)}]${line}`;
    })
    .join('\n');
}

async function startAlignment(own: OwnLyrics, song: Song | undefined): Promise<void> {
  const pause = () => wait(STATE_LASTS_MS, undefined, { ref: false });
  own.sync = 'queued';
  delete own.syncError;
  await pause();
  own.sync = 'working';
  await pause();
  if (song?.lyrics.length) {
    own.timed = align(own, song);
    delete own.sync;
  } else assign(own, { sync: 'error', syncError: 'Kein Gesang gefunden' });
}

const canSync = ({ music }: Account, song: SongNames): boolean =>
  [...music.library.keys()].some((name) => keyOf(splitArtistTitle(name)) === keyOf(song));

export const ownLyricsRoutes = routes({
  'GET /api/lyrics/own': ({ account, query }) => {
    const song = namedSong(account, (name) => query.get(name) ?? '');
    const own = kept(account).get(keyOf(song));
    return {
      ...song,
      can_sync: canSync(account, song),
      helper_active: true,
      for_all: false,
      ...(own && {
        own: {
          mine: true,
          text: own.text,
          source: own.source,
          sync: own.sync ?? '',
          sync_error: own.syncError ?? '',
          synced: own.timed !== undefined,
        },
      }),
    };
  },

  'POST /api/lyrics/own': ({ account, body }) => {
    const song = namedSong(account, (name) => body.text(name));
    const text = body.text('text');
    if (text.trim() === '') throw new Refusal('Der Songtext ist leer');
    if (text.length > LONGEST) throw new Refusal('Der Songtext ist zu lang');
    const own: OwnLyrics = TIMED.test(text) ? { text, source: 'lrc', timed: text } : { text, source: 'text' };
    kept(account).set(keyOf(song), own);
    if (own.source === 'text' && body.flag('sync') && canSync(account, song)) {
      void startAlignment(own, songNamed(song.artist, song.title));
    }
    return {};
  },

  'POST /api/lyrics/own/sync': ({ account, body }) => {
    const song = namedSong(account, (name) => body.text(name));
    const own = kept(account).get(keyOf(song));
    if (!own) throw new Refusal('Für diesen Song gibt es keinen eigenen Text', 404);
    void startAlignment(own, songNamed(song.artist, song.title));
    return {};
  },

  'POST /api/lyrics/own/delete': ({ account, body }) => {
    kept(account).delete(keyOf(namedSong(account, (name) => body.text(name))));
    return {};
  },
});
