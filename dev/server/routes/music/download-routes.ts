/** Downloads into the library, played out in a few seconds. */

import { splitArtistTitle } from '../../../../src/shared/track-name';
import type { Account, Track } from '../../accounts';
import { type Song, songs } from '../../music/catalogue';
import { Refusal, routes } from '../../routing';
import { findSongs } from '../../sound';
import { keep } from '../../world';

const SECONDS_PER_SONG = 1;
const FORMATS = ['mp3', 'm4a', 'wav', 'flac', 'opus'];

interface Job {
  startedAt: number;
  tracks: readonly Track[];
  /** Only a download of a whole playlist has one. */
  title?: string;
  cancelled: boolean;
}

const jobs = keep((_: Account): { last?: Job } => ({}));

const progressOf = ({ startedAt, tracks }: Job): number =>
  Math.min(1, (Date.now() - startedAt) / 1000 / (tracks.length * SECONDS_PER_SONG));

const isRunning = (job: Job | undefined): job is Job =>
  job !== undefined && !job.cancelled && progressOf(job) < 1;

function start(account: Account, tracks: readonly Track[], title?: string): void {
  if (isRunning(jobs(account).last)) throw new Refusal('Es läuft schon ein Download', 409);
  const job: Job = { startedAt: Date.now(), tracks, cancelled: false, ...(title ? { title } : {}) };
  jobs(account).last = job;
  for (const [index, track] of tracks.entries()) {
    const arrive = (): void => {
      if (!job.cancelled)
        account.music.library.set(track.name, { ...track, modified: Math.floor(Date.now() / 1000) });
    };
    setTimeout(arrive, (index + 1) * SECONDS_PER_SONG * 1000).unref();
  }
}

function trackOf(song: Song, format: string): Track {
  return {
    name: `${song.artist} - ${song.title}.${format}`,
    modified: 0,
    size_mb: Math.round(song.durationMs / 4200) / 10,
    duration_s: Math.round(song.durationMs / 1000),
    song: song.id,
  };
}

function formatOf(wanted: string): string {
  if (!FORMATS.includes(wanted)) throw new Refusal('Dieses Format gibt es nicht');
  return wanted;
}

export const downloadRoutes = routes({
  'POST /api/download': ({ account, body }) => {
    const query = body.text('query').trim();
    if (query === '') throw new Refusal('Bitte einen Suchbegriff oder Link eingeben');
    const format = formatOf(body.text('format'));
    const found = findSongs(query);
    if (found.length === 0) throw new Refusal(`Nichts gefunden für "${query}"`, 404);
    const tracks = found.map((song) => trackOf(song, format));
    if (body.flag('playlist')) start(account, tracks, query);
    else start(account, tracks.slice(0, 1));
    return {};
  },

  'POST /api/radio/auto_download': ({ account, body }) => {
    const format = formatOf(body.text('format'));
    const { artist } = splitArtistTitle(body.text('seed'));
    const similar = songs.toSorted((a, b) => Number(b.artist === artist) - Number(a.artist === artist));
    start(
      account,
      similar.slice(0, 5).map((song) => trackOf(song, format)),
    );
    return {};
  },

  'GET /api/download/state': ({ account }) => {
    const job = jobs(account).last;
    if (!job)
      return {
        running: false,
        status: '',
        phase: '',
        filename: '',
        progress: 0,
        completed_files: [],
        log: [],
      };
    const done = Math.floor(progressOf(job) * job.tracks.length);
    const running = isRunning(job);
    return {
      running,
      status: job.cancelled ? 'cancelled' : running ? 'running' : 'done',
      phase: job.cancelled ? 'Abgebrochen' : running ? 'Lädt herunter' : 'Fertig',
      filename: job.tracks[Math.min(done, job.tracks.length - 1)]?.name ?? '',
      progress: Math.round(progressOf(job) * 100),
      completed_files: job.tracks.slice(0, done).map(({ name }) => name),
      log: job.tracks.slice(0, done).map(({ name }) => ({ kind: 'ok', text: `Fertig: ${name}` })),
      ...(job.title ? { playlist_title: job.title } : {}),
    };
  },

  'POST /api/download/cancel': ({ account }) => {
    const job = jobs(account).last;
    if (isRunning(job)) job.cancelled = true;
    return {};
  },

  'GET /api/subservers': () => ({
    servers: [
      {
        id: 'nord',
        name: 'Server Nord',
        online: true,
        avg_seconds_per_song: SECONDS_PER_SONG,
        speed_mbps: 250,
      },
      { id: 'sued', name: 'Server Süd', online: false, avg_seconds_per_song: 9, speed_mbps: 16 },
    ],
  }),
});
