/** What DJs have played before, to be watched again. */

import { songs } from '../music/catalogue';
import { keep, type World } from '../world';
import { type Dj, djOf } from './djs';
import { SEGMENT_SECONDS } from './film';

export interface Recording {
  id: number;
  title: string;
  dj: Dj;
  /** Unix seconds. */
  started: number;
  /** Seconds. */
  duration: number;
  views: number;
  shared: boolean;
  keep: boolean;
}

export const KEPT_DAYS = 14;
/** So many of their recordings can DJs keep for good. */
export const MOST_KEPT = 2;
const DAY = 86_400;

const beginnings: readonly (readonly [
  dj: number | string,
  title: string,
  daysAgo: number,
  minutes: number,
])[] = [
  [9001, 'Regen auf dem Dach', 1, 74],
  ['jonas', 'Sonntagssuppe', 2, 41],
  [9003, 'Drei Stunden Hafen', 3, 187],
  [9002, 'Vinyl & Tee, Folge 16', 5, 58],
  [9001, 'Erste Bahn', 8, 66],
  ['lena', 'Mein erstes Set', 4, 22],
];

/** The newest first; routes that delete recordings or make some change the list. */
export const recordings = keep((world: World): Recording[] =>
  beginnings
    .flatMap(([key, title, daysAgo, minutes], index) => {
      const dj = djOf(world, typeof key === 'number' ? key : (world.account(key)?.id ?? 0));
      const started = Math.floor(Date.now() / 1000) - daysAgo * DAY;
      const views = (index * 97 + 31) % 400;
      return dj
        ? { id: index + 1, title, dj, started, duration: minutes * 60, views, shared: false, keep: false }
        : [];
    })
    .toSorted((a, b) => b.started - a.started),
);

/** A recording as lists hold it. */
export const listedRecording = ({ dj, ...recording }: Recording): object => ({
  ...recording,
  dj: { id: dj.id, name: dj.name, avatar: dj.avatar },
  thumb: `/api/onair/thumb/${recording.id}`,
  ...(!recording.keep && { expires: recording.started + KEPT_DAYS * DAY }),
});

/** The song whose cover stands for the recording. */
export const firstSongOf = ({ id }: Recording) => songs[(id * 5) % songs.length];

/** Its songs, one after the other, with the seconds at which they begin. */
export function tracksOf(recording: Recording): object[] {
  const tracks: object[] = [];
  const first = firstSongOf(recording);
  for (let at = 0, index = first ? songs.indexOf(first) : 0; at < recording.duration; index++) {
    const song = songs[index % songs.length];
    if (!song) break;
    tracks.push({ t: at, title: song.title, artist: song.artist });
    at += Math.round(song.durationMs / 1000);
  }
  return tracks;
}

/** Its segments are the film's, as often as it takes. */
export function recordedPlaylist({ duration }: Recording): string {
  const segments = Array.from({ length: Math.ceil(duration / SEGMENT_SECONDS) }, (_, number) => [
    `#EXTINF:${SEGMENT_SECONDS}.000,`,
    `${number}.m4s`,
  ]);
  return [
    '#EXTM3U',
    '#EXT-X-VERSION:7',
    '#EXT-X-PLAYLIST-TYPE:VOD',
    `#EXT-X-TARGETDURATION:${SEGMENT_SECONDS}`,
    '#EXT-X-MAP:URI="init.mp4"',
    ...segments.flat(),
    '#EXT-X-ENDLIST',
    '',
  ].join('\n');
}
