/** The ways from one song to the next. Each says how it would be done, or null where it doesn't suit the pair. */
import { t, tf } from '../../core/text';
import type { MixPlan, PlanOptions } from '../../facades/dj';
import { levelsFrom } from './bar-window';
import type { Pair } from './pair';

export type Change = Pick<
  MixPlan,
  | 'tech'
  | 'bars'
  | 'inAt'
  | 'inPos'
  | 'outEnd'
  | 'swap'
  | 'midCut'
  | 'loopOut'
  | 'loopIn'
  | 'mashBars'
  | 'why'
  | 'reason'
>;
type Technique<Result = Change | null> = (pair: Pair, options: PlanOptions) => Result;

/** Why it is done so: in German, and as the user reads it. */
export const because = (why: string, reason = t(why)): Pick<MixPlan, 'why' | 'reason'> => ({ why, reason });

/** The first technique that suits the pair. */
export const chooseChange: Technique<Change> = (pair, options) =>
  blend(pair, options) ??
  underFadeOut(pair, options) ??
  underLastBars(pair, options) ??
  overFirstBars(pair, options) ??
  changeShortly(pair, options);

/** The new song begins when the old one is done. */
const oneAfterTheOther = ({ ending, opening }: Pair) =>
  ({
    bars: 0,
    inAt: ending.start,
    inPos: opening.start,
    outEnd: ending.start,
    swap: 0.5,
    midCut: 0,
    loopOut: null,
    loopIn: null,
    mashBars: 0,
  }) as const;

/** Enters the new song so that its main part begins after so many bars. */
const leadIn = ({ next, opening }: Pair, bars: number): number =>
  Math.max(opening.start, next.mainStart - bars * next.bar);

/** The old song's outro and the new one's intro, both with a beat, run together for phrases. */
const blend: Technique = (pair, { party = true, loops = false, mashup = 0 }) => {
  const { old, ending, opening, tempo, lesson } = pair;
  const keysHurt = pair.clash && ending.kind !== 'dj' && opening.kind !== 'dj';
  const fits = tempo.way !== 'x' && !keysHurt && pair.endsWithBeat && pair.opensWithBeat;
  if (!fits || lesson.avoids('blend')) return null;

  const mashBars = party && !pair.clash ? mashup : 0;
  const usual = tempo.way === 'b' ? 8 : pair.harmonic ? 32 : 16;
  const wanted = Math.min(lesson.limit(mashBars || usual), ending.bars, opening.bars);
  const whole = [32, 16, 8].find((length) => length <= wanted);
  const loop = !whole && party && loops ? loopShortSide(pair) : null;
  if (!whole && !loop) return null;
  const bars = whole ?? 8;
  const inPos = loop?.loopIn ? opening.start : leadIn(pair, bars);
  if (pair.oldLead(Math.min(bars, ending.bars)) > 0.45) return null;
  if (pair.nextLead(Math.min(bars, opening.bars), inPos) > 0.45) return null;
  return {
    ...oneAfterTheOther(pair),
    ...loop,
    tech: 'blend',
    bars,
    inPos,
    outEnd: ending.start + bars * old.bar,
    // The basses swap with the last phrase.
    swap: bars >= 16 ? (bars - 8) / bars : 0.5,
    midCut: Math.max(pair.oldLead(bars), pair.nextLead(bars, inPos)) > 0.25 ? 1 : 0,
    mashBars,
    ...because(
      `Outro über Intro (${bars} Takte${loop ? ', mit Loop' : ''})`,
      tf('Outro über Intro ({0} Takte{1})', bars, loop ? t(', mit Loop') : ''),
    ),
  };
};

/** Makes eight bars of a side that is too short for a blend, if nobody sings there. */
function loopShortSide({
  ending,
  opening,
  oldLead,
  nextLead,
}: Pair): Pick<Change, 'loopOut' | 'loopIn'> | null {
  const loop = (start: number, available: number) => {
    const bars = available < 4 ? 2 : 4;
    return { start, bars, times: 8 / bars } as const;
  };
  if (ending.bars >= 2 && opening.bars >= 8 && oldLead(ending.bars) <= 0.3) {
    return { loopOut: loop(ending.start, ending.bars), loopIn: null };
  }
  if (opening.bars >= 2 && ending.bars >= 8 && nextLead(opening.bars) <= 0.3) {
    return { loopOut: null, loopIn: loop(opening.start, opening.bars) };
  }
  return null;
}

/** The old song fades out, or ends without a beat, and the new one already plays. */
const underFadeOut: Technique = (pair) => {
  const { old, next, ending, opening, tempo, lesson } = pair;
  const fades = ending.kind === 'fade';
  const isInStep = tempo.way === 's';
  if (ending.bars < 2 || !(fades || ending.kind === 'soft')) return null;
  // What fades out still has its beat.
  if (fades && pair.opensWithBeat && !isInStep) return null;

  const hasIntroForIt = fades && pair.opensWithBeat && opening.bars >= 4 && pair.nextLead(4) <= 0.3;
  if (hasIntroForIt && !lesson.avoids('introOver')) {
    const bars = opening.bars >= 8 ? 8 : 4;
    return {
      ...oneAfterTheOther(pair),
      tech: 'introOver',
      bars,
      inPos: leadIn(pair, bars),
      outEnd: ending.start + bars * old.bar,
      swap: 0.75,
      midCut: 1,
      ...because('Intro übers Ausblenden'),
    };
  }
  if (lesson.avoids('outroUnder')) return null;
  const nextKick = levelsFrom(next, opening.start, 2)?.K ?? 0;
  const beatsFight = !isInStep && (lastKick(pair) ?? 0) >= 0.2 && nextKick >= 0.2;
  const leadsFight = pair.nextLead(2) > 0.3 && pair.oldLead(Math.min(4, ending.bars)) > 0.3;
  const bars = beatsFight ? 0 : leadsFight ? 1 : Math.min(ending.bars, fades ? 4 : 2);
  return {
    ...oneAfterTheOther(pair),
    tech: 'outroUnder',
    bars,
    outEnd: ending.start + (beatsFight ? 0.5 : bars) * old.bar,
    swap: 0,
    ...because(fades ? 'Neuer Song übers Ausblenden' : 'Ausklang unter dem neuen Song'),
  };
};

/** How strong the old song's kick is where it ends; in a fade it would soon be weaker than it sounds. */
function lastKick({ old, ending }: Pair): number | undefined {
  const from = ending.kind === 'fade' ? ending.start - 4 * old.bar : ending.start;
  return levelsFrom(old, from, 4)?.K;
}

/** The old song has no outro to blend, so the new one's intro runs under its last bars. */
const underLastBars: Technique = (pair) => {
  const { old, next, ending, opening, tempo, lesson } = pair;
  const keysHurt = pair.clash && opening.kind !== 'dj';
  const hasIntroForIt = pair.opensWithBeat && opening.bars >= 4 && pair.nextLead(4) <= 0.3;
  if (tempo.way === 'x' || keysHurt || !old.full || !hasIntroForIt || pair.endsWithBeat) return null;
  if (lesson.avoids('introOver')) return null;
  const inAt = ending.start - 4 * old.bar;
  if (inAt < old.mainStart + 8 * old.bar) return null;
  const lastFour = opening.start + (opening.bars - 4) * next.bar;
  return {
    ...oneAfterTheOther(pair),
    tech: 'introOver',
    bars: 4,
    inAt,
    inPos: Math.max(opening.start, Math.min(next.mainStart - 4 * next.bar, lastFour)),
    swap: 1,
    midCut: 1,
    ...because('Intro unter dem Schluss (4 Takte)'),
  };
};

/** The new song starts in full, and the old one's beat runs on beneath it for a moment. */
const overFirstBars: Technique = (pair) => {
  const { old, ending, tempo, lesson } = pair;
  const keysHurt = pair.clash && ending.kind !== 'dj';
  const fits = pair.endsWithBeat && ending.bars >= 2 && tempo.way === 's' && !keysHurt;
  if (!fits || lesson.avoids('outroUnder')) return null;
  return {
    ...oneAfterTheOther(pair),
    tech: 'outroUnder',
    bars: 2,
    outEnd: ending.start + 2 * old.bar,
    swap: 0,
    ...because('Neuer Song startet nach dem Drop'),
  };
};

const REASONS = { cut: 'Schnitt auf der Eins', echo: 'Echo-Out', brake: 'Bremse' };

/** Nothing runs together, or only for seconds. */
const changeShortly: Technique<Change> = (pair, options) => {
  const tech = shortWay(pair, options);
  return tech === 'fade'
    ? fade(pair, options)
    : { ...oneAfterTheOther(pair), tech, ...because(REASONS[tech]) };
};

function shortWay(pair: Pair, { party = true, fx = true }: PlanOptions): 'fade' | keyof typeof REASONS {
  const { lesson, tempo } = pair;
  if (!party || !pair.hasPulse) return 'fade';
  const calmsDown = pair.nextEnergy < pair.oldEnergy - 0.25;
  const slowsDown = !tempo.known || tempo.ratio > 1.12;
  if (!calmsDown && fx && pair.isStyleJump && pair.oldEnergy >= 0.6 && slowsDown && !lesson.avoids('brake')) {
    return 'brake';
  }
  if (fx && (calmsDown || pair.isStyleJump))
    return lesson.prefers('cut') || lesson.avoids('echo') ? 'cut' : 'echo';
  return fx && lesson.prefers('echo') ? 'echo' : 'cut';
}

function fade(pair: Pair, { seconds = 6 }: PlanOptions): Change {
  const { old, next, ending, opening, tempo } = pair;
  let length = Math.max(0.6, Math.min(8, seconds, old.end - ending.start));
  const nextKick = levelsFrom(next, opening.start, 4)?.K ?? 0.5;
  const beatsFight = tempo.way !== 's' && (lastKick(pair) ?? 0.5) >= 0.2 && nextKick >= 0.2;
  if (beatsFight) length = Math.min(length, Math.max(0.8, old.bar / 2));
  const outEnd = Math.min(ending.start + length, old.end);
  return {
    ...oneAfterTheOther(pair),
    tech: 'fade',
    inAt: Math.min(ending.start, outEnd - 0.6),
    outEnd,
    ...because('Weich überblendet'),
  };
}
