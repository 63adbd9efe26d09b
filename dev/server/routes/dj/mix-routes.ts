/** Analyses of tracks for the Smart-DJ, and users' ratings of its mixes. */
import type { MixAnalysis, MixLearnRecord, MixTechnique } from '../../../../src/page/facades/dj';
import { isStreamName } from '../../../../src/shared/track-name';
import type { Song } from '../../music/catalogue';
import { Refusal, routes } from '../../routing';
import { songById } from '../../sound';
import { keep, type World } from '../../world';
import { findTrack } from '../music/library-routes';
import { analysisOf } from './song-analysis';

/** So long a song that nobody has asked for before stays pending. */
const ANALYSIS_TAKES_MS = 4000;

/** When each song was first asked for. */
const asked = keep((_: World) => new Map<Song, number>());

/** The sum of all ratings of a technique, by the kind of change. */
const ratings = keep((_: World) => ({ count: 0, sums: new Map<string, Map<MixTechnique, number>>() }));
/** A technique that is rated this low is no longer used. */
const AVOIDED = -3;

function learned(world: World): MixLearnRecord {
  const { count, sums } = ratings(world);
  const rules = [...sums].map(([bucket, techniques]) => {
    const avoid = [...techniques].filter(([, sum]) => sum <= AVOIDED).map(([technique]) => technique);
    return [bucket, { avoid }] as const;
  });
  return { n: count, b: Object.fromEntries(rules) };
}

export const mixRoutes = routes({
  'POST /api/mix/info': ({ world, account, body }) => {
    const items: Record<string, MixAnalysis> = {};
    const pending: string[] = [];
    for (const name of body.texts('names')) {
      // Only sample songs have a score to read; the others the program analyses itself.
      const isKnown = isStreamName(name) || account.music.library.has(name);
      const song = isKnown && songById(findTrack(account, name).song ?? '');
      if (!song) continue;
      const since = asked(world).get(song) ?? Date.now();
      asked(world).set(song, since);
      if (Date.now() - since < ANALYSIS_TAKES_MS) pending.push(name);
      else items[name] = analysisOf(song);
    }
    return { items, pending, learn: learned(world) };
  },

  'POST /api/mix/feedback': ({ world, body }) => {
    const [bucket, technique] = [body.text('bucket'), body.text('tech') as MixTechnique];
    const rating = body.number('rating');
    if (!bucket || !technique || Math.abs(rating) !== 1)
      throw new Refusal('Diese Bewertung ist unvollständig');
    const all = ratings(world);
    const sums = all.sums.get(bucket) ?? new Map<MixTechnique, number>();
    all.sums.set(bucket, sums.set(technique, (sums.get(technique) ?? 0) + rating));
    all.count++;
    return { n: all.count };
  },
});
