/** Plans how a DJ would change from one song to the next. The same songs always give the same plan. */
import { clamp } from '../../../shared/clamp';
import { tf } from '../../core/text';
import type { MixPlan, MixPlanner } from '../../facades/dj';
import { type Pair, weigh } from './pair';
import { PHRASE_BARS } from './song-structure';
import { because, type Change, chooseChange } from './techniques';

export const makePlan: MixPlanner['make'] = (old, next, duration, now = 0, options = {}, match) => {
  const pair = weigh(old, next, { duration, now, options, fit: match?.(old, next) });
  const change = chooseChange(pair, options);
  const rates = ratesFor(pair, change);
  const course = carryOut(pair, change, rates);
  const { tempo, lesson } = pair;
  const inPos = Math.max(0, change.inPos);
  return {
    ...change,
    ...rates,
    ...course,
    rate: rates.rateIn,
    beatmatch: course.kind === 'beat' || course.kind === 'bridge',
    inPos,
    inOffset: inPos,
    beatO: pair.old.bar / 4,
    beatI: pair.next.bar / 4,
    rampStart: course.start - rates.preRamp,
    mixOut: pair.ending.start,
    fx: options.fx ?? true,
    party: options.party ?? true,
    harmonic: pair.harmonic,
    clash: pair.clash,
    rType: tempo.relation,
    bucket: pair.bucket,
    learned: lesson.taught,
    ...(lesson.taught && because(`${change.why} (gelernt)`, tf('{0} (gelernt)', change.reason))),
  };
};

type Rates = Pick<MixPlan, 'rateIn' | 'rateOut' | 'preRamp'>;

/** Where the beats of both songs are heard at once, their tempos have to be the same. */
function ratesFor({ old, tempo, endsWithBeat }: Pair, { tech }: Change): Rates {
  const runTogether = tech === 'blend' || tech === 'introOver' || (tech === 'outroUnder' && endsWithBeat);
  if (!runTogether || tempo.way === 'x') return { rateIn: 1, rateOut: 1, preRamp: 0 };
  if (tempo.way === 's') return { rateIn: tempo.ratio, rateOut: 1, preRamp: 0 };
  const half = Math.sqrt(tempo.ratio);
  return { rateIn: half, rateOut: 1 / half, preRamp: PHRASE_BARS * old.bar };
}

type Course = Pick<MixPlan, 'kind' | 'start' | 'L'>;

/** What is heard of both songs at once has its own length; the rest happens right before the old song is done. */
function carryOut({ old, ending }: Pair, { tech, inAt, outEnd }: Change, { rateOut }: Rates): Course {
  const before = (kind: MixPlan['kind'], L: number) => ({ kind, start: ending.start - L, L });
  switch (tech) {
    case 'blend':
    case 'introOver':
      return {
        kind: rateOut === 1 ? 'beat' : 'bridge',
        start: inAt,
        L: Math.max(old.bar, Math.max(ending.start, outEnd) - inAt),
      };
    case 'fade':
      return { kind: 'fade', start: inAt, L: Math.max(0.6, outEnd - inAt) };
    case 'echo':
      return before('echo', clamp(old.bar, 1.2, 3));
    case 'brake':
      return before('brake', clamp(old.bar / 2, 0.6, 1.3));
    default:
      return before('cut', old.bar / 4);
  }
}
