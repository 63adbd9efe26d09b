// @vitest-environment happy-dom
import { describe, expect, test, vi } from 'vitest';
import type { MixAnalysis, MixLearnRecord, MixPlan, PlanOptions } from '../../facades/dj';
import { levelsFrom } from './bar-window';
import { makePlan } from './make-plan';
import { structureOf } from './song-structure';

/**
 * The source and version are two of the things structureOf asks for before it believes the
 * analysed parts; the others are mainStart and mainEnd, which both songs below have. A case that
 * overrides the source or version gets estimated parts instead.
 */
const analysed = { src: 'server', v: 6, confidence: 0.9, energy: 0.7, style: 'edm', cueIn: 0 } as const;
/** Its main part lasts from 30 to 180 seconds; 16 bars of beat follow. */
const old: Partial<MixAnalysis> = {
  ...analysed,
  bpm: 128,
  duration: 215,
  mainStart: 30,
  mainEnd: 180,
  outroBars: 16,
  outroKind: 'dj',
  outroLead: 0.1,
};
/** Its main part begins after 32 bars of beat. */
const next: Partial<MixAnalysis> = {
  ...analysed,
  bpm: 126,
  duration: 240,
  mainStart: 60.95,
  mainEnd: 200,
  introKind: 'dj',
  introLead: 0.1,
};
/**
 * Four beats of the old song in seconds: 240 / 128. Its outro of 16 bars therefore lasts 30
 * seconds, from 180 to 210.
 */
const bar = 1.875;
/**
 * About 1.905 seconds. The 32 bars before the new main part take 60.95 of them, which is where the
 * main part of that song is set to start.
 */
const nextBar = 240 / 126;

/**
 * What a case changes in the two songs above, and what it expects. Fields that are left out keep
 * the values of those songs.
 */
interface Case {
  old?: object;
  next?: object;
  options?: PlanOptions;
  /** How keys and styles go together; by default nobody knows. */
  fit?: { key?: number; style?: number };
  /**
   * Where the old song stands, in seconds; makePlan takes 0 when it is missing.
   */
  now?: number;
  /**
   * Only the fields named here are compared, so a case may leave out whatever it isn't about.
   */
  plan: Partial<MixPlan>;
}

/**
 * The songs are frozen, so a planner that wrote to one of them would throw. Without a fit there is
 * no match function at all, and weigh falls back to a key fit of 0.55 and a style fit of 1; the
 * same two numbers fill up a fit that names only one of them.
 */
function plan(given: Case): MixPlan {
  const songs = [Object.freeze({ ...old, ...given.old }), Object.freeze({ ...next, ...given.next })] as const;
  const match = given.fit && (() => ({ key: 0.55, style: 1, ...given.fit }));
  return makePlan(...songs, songs[0].duration ?? 0, given.now, given.options, match);
}

/**
 * Runs one test for each entry. Its key is the name of the test and completes the sentence that
 * the title of the describe block begins.
 */
function check(cases: Record<string, Case>): void {
  test.each(Object.entries(cases))('%s', (_, given) => {
    expect(plan(given)).toMatchObject(given.plan);
  });
}

/**
 * Equal to within 0.0005, for values that come from dividing bars and tempos and have no exact
 * decimal form.
 */
const near = (value: number): number => expect.closeTo(value, 3);
/**
 * The same lead and kick level, from 0 to 9, in every bar. 120 bars of 1.875 seconds reach to 225,
 * past the end of the old song. As all bars are alike, it does no harm that a new song with
 * another tempo gets the old song's bar length.
 */
const sameLevels = (L: number, K: number) => ({
  L: Array<number>(120).fill(L),
  K: Array<number>(120).fill(K),
  t0: 0,
  len: bar,
});

// In the first case both songs share 16 bars. The new one enters at 60.95 - 16 × 1.905, about
// 30.47 seconds, and runs faster by 128 / 126, so its main part begins just as the old outro runs
// out at 210. At 117 BPM each song gives way by the root of 128 / 117, about 1.046, and the old
// one starts to do so a phrase of 15 seconds earlier, at 165.
describe('Outro over intro', () => {
  check({
    'lets the new main part follow the old outro': {
      fit: { key: 0.85 },
      plan: {
        tech: 'blend',
        kind: 'beat',
        bars: 16,
        start: 180,
        L: near(30),
        inOffset: near(60.95 - 16 * nextBar),
        rateIn: near(128 / 126),
        rateOut: 1,
        swap: 0.5,
        midCut: 0,
        bucket: 'edm>edm|s',
        why: 'Outro über Intro (16 Takte)',
      },
    },
    'takes longer between songs of one key': {
      old: { outroBars: 32, duration: 300 },
      fit: { key: 0.8 },
      plan: { bars: 32, swap: 0.75, outEnd: 240, harmonic: true },
    },
    'takes no longer when nobody knows the keys': {
      old: { outroBars: 32, duration: 300 },
      plan: { bars: 16, harmonic: false, clash: false },
    },
    'meets in the middle when the tempos are further apart': {
      next: { bpm: 117 },
      plan: {
        kind: 'bridge',
        bars: 8,
        rateIn: near(Math.sqrt(128 / 117)),
        rateOut: near(Math.sqrt(117 / 128)),
        preRamp: 15,
        rampStart: 165,
      },
    },
    'is as long as a mashup shall be': { options: { mashup: 8 }, plan: { bars: 8, mashBars: 8 } },
    'is no mashup when the keys hurt': {
      fit: { key: 0.15 },
      options: { mashup: 8 },
      plan: { tech: 'blend', bars: 16, mashBars: 0, clash: true },
    },
    'is no choice when two melodies would hurt': {
      old: { outroKind: 'beat' },
      next: { introKind: 'beat' },
      fit: { key: 0.15 },
      plan: { tech: 'cut' },
    },
    'is no choice over vocals': { next: { introLead: 0.5 }, plan: { tech: 'outroUnder' } },
    'lowers the mids of a lead that is bearable': { next: { introLead: 0.4 }, plan: { midCut: 1 } },
    'loops an outro that is too short': {
      old: { outroBars: 3 },
      options: { loops: true },
      plan: { loopOut: { start: 180, bars: 2, times: 4 }, why: 'Outro über Intro (8 Takte, mit Loop)' },
    },
    'loops an intro that is too short': {
      next: { mainStart: 6 * nextBar },
      options: { loops: true },
      plan: { bars: 8, inPos: 0, loopOut: null, loopIn: { start: 0, bars: 4, times: 2 } },
    },
    'also suits the smooth style': { options: { party: false }, plan: { tech: 'blend', party: false } },
  });
});

describe('Where outro and intro are no match,', () => {
  // The fade begins on a bar line, 96 bars in, so the ending stays at 180 when it is snapped to
  // the grid. The fade also overrides the outro kind of the analysis.
  const fades = { fadeStart: 180, duration: 215 };
  // The song stops with its main part, so there is nothing to lay under the new one. An intro can
  // only go under its last bars: four of them are 7.5 seconds, which makes the change start at
  // 172.5.
  const endsCold = { outroKind: 'cold', outroBars: 0, duration: 180 };
  check({
    'the new intro plays while the old song fades out': {
      old: fades,
      plan: { tech: 'introOver', bars: 8, L: near(15), swap: 0.75, why: 'Intro übers Ausblenden' },
    },
    'a new song without intro plays over the fade': {
      old: fades,
      next: { mainStart: 0, introKind: 'cold' },
      plan: { tech: 'outroUnder', kind: 'cut', bars: 4, outEnd: near(180 + 4 * bar), rateIn: 1, swap: 0 },
    },
    'an outro without beat ends under the new song': {
      old: { outroKind: 'soft' },
      plan: { tech: 'outroUnder', bars: 2, why: 'Ausklang unter dem neuen Song' },
    },
    'two leads share no more than a bar': {
      old: { outroKind: 'soft', outroLead: 0.4 },
      next: { introLead: 0.4 },
      plan: { bars: 1, outEnd: near(180 + bar) },
    },
    'two beats that never meet share no more than two beats': {
      old: { outroKind: 'soft', bars: sameLevels(0, 3) },
      next: { bpm: 90, bars: sameLevels(0, 9) },
      plan: { tech: 'outroUnder', bars: 0, outEnd: near(180 + bar / 2) },
    },
    'the new intro plays under the last bars of a song without outro': {
      old: endsCold,
      plan: {
        tech: 'introOver',
        start: near(180 - 4 * bar),
        L: near(4 * bar),
        inOffset: near(60.95 - 4 * nextBar),
        swap: 1,
        why: 'Intro unter dem Schluss (4 Takte)',
      },
    },
    'a short main part is left alone': {
      old: { ...endsCold, mainStart: 158 },
      plan: { tech: 'cut', bars: 0, inAt: 180, inPos: 0, swap: 0.5, midCut: 0 },
    },
    'the old beat runs on under a song that starts in full': {
      next: { mainStart: 0, introKind: 'cold' },
      plan: {
        tech: 'outroUnder',
        start: near(180 - bar / 4),
        outEnd: near(180 + 2 * bar),
        rateIn: near(128 / 126),
      },
    },
  });
});

/** What this device's own analyses know. */
const estimated = { src: undefined, v: 4, introStart: 0, dropStart: 30, outroStart: 180 };
/**
 * Too far from 128 BPM for the beats to meet, hence the x at the end of the expected bucket. The
 * case about braking keeps the style but sets a faster tempo.
 */
const hipHop = { style: 'hiphop', bpm: 90 } as const;

// The lengths come from carryOut: a cut takes one beat of 0.469 seconds, an echo a bar of 1.875, a
// brake half a bar. Each ends where the old song is done, at 180.
describe('A short change', () => {
  // The low confidence is what makes the tempo unsure. In the last case an outroStart of 0 counts
  // as unknown, so the main part lasts to 215 and the fade has to begin its least length of 0.6
  // seconds before that.
  const hasNoPulse = { ...estimated, confidence: 0.4 };
  check({
    'is a cut between two estimated songs': {
      old: estimated,
      next: estimated,
      plan: { tech: 'cut', kind: 'cut', start: near(180 - bar / 4), L: near(bar / 4), rateIn: 1 },
    },
    'is an echo towards another style': {
      old: estimated,
      next: { ...estimated, ...hipHop },
      fit: { style: 0.3 },
      plan: { tech: 'echo', start: 180 - bar, L: bar, bucket: 'edm>hiphop|x', why: 'Echo-Out' },
    },
    'is an echo when the energy drops': {
      old: estimated,
      next: { energy: 0.4 },
      plan: { tech: 'echo' },
    },
    'is a cut when effects are off': {
      old: estimated,
      next: { energy: 0.4 },
      options: { fx: false },
      plan: { tech: 'cut', fx: false },
    },
    'brakes towards another style that is slower': {
      old: estimated,
      next: { ...hipHop, bpm: 105 },
      fit: { style: 0.3 },
      plan: { tech: 'brake', L: near(bar / 2) },
    },
    'fades in the smooth style, briefly over two beats': {
      old: estimated,
      next: hipHop,
      options: { party: false },
      plan: { tech: 'fade', kind: 'fade', start: 180, L: near(bar / 2) },
    },
    'fades for seconds where no beat is': {
      old: hasNoPulse,
      next: { bars: sameLevels(5, 0) },
      options: { seconds: 7 },
      plan: { tech: 'fade', L: 7 },
    },
    'fades before the end when there is nothing after it': {
      old: { ...hasNoPulse, outroStart: 0 },
      plan: { tech: 'fade', start: near(214.4), outEnd: 215 },
    },
  });
});

// The cases lie close to the limits: 12 percent is still bridged, 13 is not. From 128 to 117 it is
// 9.4 percent, so there the bridge option alone decides. A tempo of half the speed is recognised
// as such in rType, but still leads to a cut.
describe('Tempos', () => {
  check({
    'that differ by 6 percent run side by side': {
      old: { bpm: 106 },
      next: { bpm: 100 },
      plan: { kind: 'beat' },
    },
    'that differ by 12 percent meet in the middle': {
      old: { bpm: 112 },
      next: { bpm: 100 },
      plan: { kind: 'bridge' },
    },
    'that differ by more never meet': {
      old: { bpm: 113 },
      next: { bpm: 100 },
      plan: { bucket: 'edm>edm|x' },
    },
    'meet in the middle only on request': {
      next: { bpm: 117 },
      options: { bridge: false },
      plan: { tech: 'cut' },
    },
    'never meet when one of them wavers': { next: { stable: false }, plan: { tech: 'cut' } },
    'of double speed share no beats': { next: { bpm: 64 }, plan: { tech: 'cut', rType: 0.5 } },
  });
});

// 40 percent of 400 seconds is 160, and the next bar line after that is the 86th, at 161.25. With
// '1min' the earliest end is 30 + 60 = 90, which rules out 60 and admits 95. At 90 seconds, four
// bars of notice move it to 97.5, so 95 is too soon and the natural end remains.
describe('The old song', () => {
  // No lead and a full kick after the early end: all 16 bars that are looked at count as quiet,
  // and the ending as one with a beat. That is what allows a blend of 16 bars.
  const bars = sameLevels(0, 9);
  check({
    'is never done before 40 percent': {
      old: { mainEnd: 60, duration: 400, outroKind: 'cold' },
      plan: { mixOut: near(86 * bar) },
    },
    'ends with an earlier main part when songs are short': {
      old: { mainEnds: [60, 95, 180], bars },
      options: { shorten: '1min' },
      plan: { mixOut: 95, tech: 'blend', bars: 16 },
    },
    'plays on when it is already past that': {
      old: { mainEnds: [60, 95, 180] },
      options: { shorten: '1min' },
      now: 90,
      plan: { mixOut: 180 },
    },
    'ends with a phrase when its parts are estimated': {
      old: estimated,
      options: { shorten: '2min' },
      plan: { mixOut: 150 },
    },
    'is never shortened in the smooth style': {
      old: { mainEnds: [60, 95, 180] },
      options: { shorten: '1min', party: false },
      plan: { mixOut: 180 },
    },
  });
});

// Only a soft prelude of more than 4 and up to 20.5 seconds is skipped, and only at a party. 12
// seconds lie within that range, 21 just beyond it.
describe('The new song', () => {
  const talksFirst = { introKind: 'soft', beatStart: 12 };
  check({
    'begins with its beat, not with the talk before': { next: talksFirst, plan: { inPos: 12 } },
    'begins with the talk in the smooth style': {
      next: talksFirst,
      options: { party: false },
      plan: { inPos: 0 },
    },
    'begins with a long calm intro': { next: { ...talksFirst, beatStart: 21 }, plan: { inPos: 0 } },
  });
});

describe('Ratings', () => {
  // Wraps rules into the options as a learned record. In the first case the pair's own rule
  // replaces the one for all styles as a whole: were they merged, the blend would be avoided
  // rather than shortened. In the last case a limit of 16 doesn't lower 16 bars, so it counts as
  // having taught nothing.
  const learned = (b: MixLearnRecord['b']) => ({ learn: { n: 9, b } });
  check({
    'shorten a blend': {
      fit: { key: 0.85 },
      options: learned({ 'edm>edm|s': { maxBars: 8 }, '*|s': { avoid: ['blend'] } }),
      plan: { bars: 8, learned: true, why: 'Outro über Intro (8 Takte) (gelernt)' },
    },
    'of all styles count where a pair has none of its own': {
      options: learned({ '*|s': { avoid: ['blend'] } }),
      plan: { tech: 'outroUnder', why: 'Neuer Song startet nach dem Drop (gelernt)' },
    },
    'turn a cut into an echo': {
      old: estimated,
      options: learned({ '*|s': { prefer: 'echo' } }),
      plan: { tech: 'echo', learned: true },
    },
    'turn an echo into a cut': {
      old: estimated,
      next: { energy: 0.4 },
      options: learned({ '*|s': { avoid: ['echo'] } }),
      plan: { tech: 'cut', learned: true },
    },
    'that change nothing are not mentioned': {
      options: learned({ '*|s': { avoid: ['brake'], prefer: 'cut', maxBars: 16 } }),
      plan: { learned: false, why: 'Outro über Intro (16 Takte)' },
    },
  });
});

test('The reason is told in the language of the user, and kept in German', () => {
  const inEnglish: Record<string, string> = {
    ', mit Loop': ', with loop',
    'Outro über Intro ({0} Takte{1})': 'Outro over intro ({0} bars{1})',
    '{0} (gelernt)': '{0} (learned)',
  };
  // A text without a translation comes back as it is.
  const t = (text: string) => inEnglish[text] ?? text;
  // Translates first and fills in the numbered places afterwards, so the pattern has to be looked
  // up with its braces.
  const tf = (text: string, ...values: string[]) =>
    t(text).replace(/\{(\d)\}/g, (_, index) => values[index] ?? '');
  vi.stubGlobal('KavoronI18n', { lang: 'en', t, tf });
  const learn = { n: 9, b: { 'edm>edm|s': { maxBars: 8 } } } as const;
  // The part about the loop is a text of its own, put into the second place of the pattern; it has
  // to be translated separately to come out in English.
  expect(plan({ old: { outroBars: 3 }, options: { loops: true }, plan: {} })).toMatchObject({
    why: 'Outro über Intro (8 Takte, mit Loop)',
    reason: 'Outro over intro (8 bars, with loop)',
  });
  // Here the finished reason is itself put into the pattern for learned plans, so both layers have
  // to be translated while the first text stays German in both.
  expect(plan({ fit: { key: 0.85 }, options: { learn }, plan: {} })).toMatchObject({
    why: 'Outro über Intro (8 Takte) (gelernt)',
    reason: 'Outro over intro (8 bars) (learned)',
  });
  vi.unstubAllGlobals();
});

test('Without an analysis of the parts they are estimated from loud and quiet', () => {
  // A bar lasts 2 seconds, with bar lines at 0.5, 2.5 and so on. The intro start moves up to 2.5,
  // the drop at 31 to the nearest line, 30.5, and the outro at 171 up to 172.5. The 17.5 seconds
  // left until 190 are 8.75 bars, rounded to 9.
  const song = structureOf(
    { bpm: 120, beatOffset: 0.5, introStart: 1, dropStart: 31, outroStart: 171, end: 190 },
    200,
  );
  expect(song).toMatchObject({
    cueIn: 2.5,
    mainStart: 30.5,
    mainEnd: 172.5,
    introBars: 14,
    outroBars: 9,
    introKind: 'unknown',
    end: 190,
    full: false,
  });
  // 3.5 lies halfway between two bar lines and goes up, unless the direction says down. Phrases of
  // 16 seconds count from the main part at 30.5, so the next one after 31 begins at 46.5.
  expect([song.snapBar(3.5, 0), song.snapBar(3.5, -1), song.snapPhrase(31, 1)]).toEqual([4.5, 2.5, 46.5]);
});

test('Levels are means over the bars that are there', () => {
  const bars = { L: [0, 9, 3], K: [9, 9], t0: 1, len: 2 };
  const song = structureOf({ ...old, bars }, 215);
  // 3.9 is 1.45 bars after the first, so counting starts with the second. Two bars are left, with
  // leads 9 and 3; the kick missing from the last counts as 0, which gives a mean of 0.5.
  expect(levelsFrom(song, 3.9, 8)).toEqual({ K: near(0.5), L: near(2 / 3), Lmax: 1 });
  expect(levelsFrom(song, 7, 8)).toBeNull();
  expect(levelsFrom(structureOf(old, 215), 3, 8)).toBeNull();
});
