/** What the karaoke studio asks: a song's four stems, made one song after the other, and songs that sound alike. */

import { setTimeout as wait } from 'node:timers/promises';
import { assign } from '../../../../src/shared/assign';
import type { Account, Track } from '../../accounts';
import { fileContent } from '../../content';
import type { Song } from '../../music/catalogue';
import { songFile } from '../../music/files';
import { stemNames } from '../../music/render';
import { Refusal, routes } from '../../routing';
import { songById } from '../../sound';
import { keep, type World } from '../../world';
import { findTrack } from '../music/library-routes';

/** The least time that a song spends in each state, so that a client sees them all. */
const STATE_LASTS_MS = 4000;

/**
 * The state goes from queued to working, then to done or error. A failed job is not revived: a new
 * request puts a new object in its place.
 */
interface Separation {
  state: 'queued' | 'working' | 'done' | 'error';
  error?: string;
}

/** By song, or by name for tracks without one; in the order in which they were asked for. */
const separations = keep((_: World) => ({ jobs: new Map<string, Separation>(), last: Promise.resolve() }));

/**
 * Tracks with different names but the same song share one job.
 */
const jobKey = ({ name, song }: Pick<Track, 'name' | 'song'>): string => song ?? name;

function stemsStatus(world: World, track: Pick<Track, 'name' | 'song'>) {
  const { jobs } = separations(world);
  const job = jobs.get(jobKey(track));
  if (!job) return { state: 'none', helper: 'online' };
  // The Map keeps the order of asking, so the index among queued jobs is the place in line. With
  // one job working and two queued, the later one gets position 2; the working job isn't counted.
  const waiting = [...jobs.values()].filter(({ state }) => state === 'queued');
  return { ...job, helper: 'online', ...(job.state === 'queued' && { queue_pos: waiting.indexOf(job) + 1 }) };
}

/**
 * A failure of the song ends as a state of the job, and the promise still fulfils. If it rejected,
 * each later job chained to `last` would be skipped.
 */
async function separate(job: Separation, song: Song | undefined): Promise<void> {
  // Without a ref, the timer doesn't keep the process alive.
  const pause = () => wait(STATE_LASTS_MS, undefined, { ref: false });
  await pause();
  job.state = 'working';
  try {
    if (!song) throw new Error('Dieser Titel ist zu kurz');
    // The pause runs beside the work, so this state lasts four seconds or as long as the file
    // takes, whichever is longer.
    await Promise.all([songFile(song, 'vocals'), pause()]);
    job.state = 'done';
  } catch (failure) {
    assign(job, { state: 'error', error: failure instanceof Error ? failure.message : '' });
  }
}

/** How unlike two songs are: tempo first, then genre and key. */
function distance(a: Song, b: Song): number {
  // The logarithm measures the ratio of tempos, in either direction: 120 against 60 gives 6, 126
  // against 120 about 0.42. Another style adds 1 and another key 0.5.
  const tempo = Math.abs(Math.log2(a.bpm / b.bpm)) * 6;
  return tempo + Number(a.style !== b.style) + Number(a.key.camelot !== b.key.camelot) / 2;
}

/**
 * Leaves out tracks without a known song, and other tracks of the seed's own song. The nearest
 * come first.
 */
function similarTracks({ music }: Account, seed: Song, exclude: ReadonlySet<string>): Track[] {
  return [...music.library.values()]
    .flatMap((track) => {
      const song = songById(track.song ?? '');
      return song && song !== seed && !exclude.has(track.name)
        ? [{ track, distance: distance(seed, song) }]
        : [];
    })
    .toSorted((a, b) => a.distance - b.distance)
    .map(({ track }) => track);
}

export const karaokeRoutes = routes({
  'GET /api/stems': ({ world, account, query }) =>
    stemsStatus(world, findTrack(account, query.get('track') ?? '')),

  'POST /api/stems/request': ({ world, account, body }) => {
    const track = findTrack(account, body.text('track'));
    const queue = separations(world);
    const former = queue.jobs.get(jobKey(track));
    if (!former || former.state === 'error') {
      const job: Separation = { state: 'queued' };
      // Setting an existing key would keep its old place in the Map. Deleting it first moves a
      // retried job to the end, where the chain of promises runs it too.
      queue.jobs.delete(jobKey(track));
      queue.jobs.set(jobKey(track), job);
      queue.last = queue.last.then(() => separate(job, songById(track.song ?? '')));
    }
    return stemsStatus(world, track);
  },

  'GET /api/stems/file': async ({ world, account, query }) => {
    const track = findTrack(account, query.get('track') ?? '');
    const song = songById(track.song ?? '');
    const part = stemNames.find((name) => name === query.get('part'));
    if (!song || !part || stemsStatus(world, track).state !== 'done') {
      throw new Refusal('Diese Spur gibt es nicht', 404);
    }
    return fileContent(await songFile(song, part));
  },

  'POST /api/soundalike': ({ account, body }) => {
    const { name, song: id = '' } = findTrack(account, body.text('track'));
    const seed = songById(id);
    const found = seed ? similarTracks(account, seed, new Set([name, ...body.texts('exclude')])) : [];
    return {
      seed: name,
      tracks: found.slice(0, body.number('n') || 30).map((track) => ({ name: track.name })),
      ...(seed && { info: { bpm: seed.bpm, key: seed.key.name, genre: seed.genre } }),
    };
  },
});
