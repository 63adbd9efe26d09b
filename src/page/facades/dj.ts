/** What track analysis and the Smart-DJ's transitions offer the rest of the page. Times are in seconds of the track. */
import type { TrackName } from '../../shared/records';

export type TrackStyle = 'hard' | 'edm' | 'hiphop' | 'pop' | 'chill';

/** Where the parts of a song lie. */
interface SongParts {
  /** Where a mix may start it. */
  cueIn: number;
  /** The first beat with a kick. */
  beatStart: number;
  /** The main parts, from the first one's start to the last one's end, and the end of each. */
  mainStart: number;
  mainEnd: number;
  mainEnds: readonly number[];
  introBars: number;
  outroBars: number;
  /** How much vocals or melody they hold, from 0 to 1. */
  introLead: number;
  outroLead: number;
}

/** How a song begins or ends: not at all, without a beat, with beat and vocals, or with the beat alone. */
export type EndKind = 'cold' | 'soft' | 'beat' | 'dj';

interface BarLevels {
  /** The lead's and the kick's level in each bar, from 0 to 9. */
  L: readonly number[];
  K: readonly number[];
  /** The start of bar 0, and the length of each. */
  t0: number;
  len: number;
}

/** The parts, and what follows `style`, only the server's analyses know. */
export interface MixAnalysis extends Partial<SongParts> {
  /** 4 for an analysis of this device, 6 and more for the server's. */
  v: number;
  src?: 'server';
  /** Null where there is no pulse. */
  bpm: number | null;
  /** How sure tempo and grid are, from 0 to 1. */
  confidence: number;
  /** The first start of a bar. */
  beatOffset: number;
  /** The first sound, the full energy after a quiet beginning, the dying away, and the last sound. */
  introStart: number;
  dropStart: number;
  outroStart: number;
  end: number;
  duration: number;
  /** In dB relative to full scale. */
  loudness: number;
  /** A Camelot code such as "8A". */
  key: string | null;
  /** These from 0 to 1. */
  keyConf: number;
  energy: number;
  bass: number;
  bright: number;
  /** Kicks in a second. */
  kicks: number;
  style?: TrackStyle | 'rock' | 'latin';
  introKind?: EndKind;
  outroKind?: EndKind;
  /** A time on the grid of eight-bar phrases. */
  phraseAnchor?: number;
  fadeStart?: number;
  bars?: BarLevels;
  /** False where the tempo wavers too much for another song's beats. */
  stable?: boolean;
}

/** How well one track follows another, from 0 to 1: all in all and by each measure. */
export interface MixMatch {
  score: number;
  tempo: number;
  key: number;
  energy: number;
  style: number;
  /** Between the tempos, half and double time allowed, and how far it is from 1. */
  ratio: number | null;
  dev: number;
}

export interface MixAnalyzer {
  /** Mono samples from -1 to 1, by default at the rate `SR`; null for less than 8 seconds. Holds the caller up. */
  analyzeSamples(samples: Float32Array, rate?: number): MixAnalysis | null;
  /** What is known of the track, or what its file says; null when that can't be read. */
  analyze(name: TrackName, address: string): Promise<MixAnalysis | null>;
  /** What is known; asks for nothing. */
  get(name: TrackName): MixAnalysis | null;
  /** Takes over the server's analysis. */
  put(name: TrackName, analysis: MixAnalysis): void;
  match(first: MixAnalysis | null, next: MixAnalysis | null): MixMatch | null;
  keyMatch(first: MixAnalysis, next: MixAnalysis): number;
  tempoRatio(first: MixAnalysis, next: MixAnalysis): number | null;
  styleOf(analysis: MixAnalysis | null, name: TrackName): TrackStyle;
  /** Takes the pitch class from 0 for C to 11. */
  camelot(pitchClass: number, minor: boolean): string;
  readonly SR: number;
  isPending(name: TrackName): boolean;
  clear(): void;
}

export type SectionType = 'intro' | 'break' | 'build' | 'drop' | 'main' | 'outro';

export interface SongMapSection {
  /** The first bar, and the one after the last. */
  s: number;
  e: number;
  type: SectionType;
  /** Hard, long kicks without hi-hats. */
  raw: boolean;
  /** Relative to the song's most intense part, from 0 to 1. */
  en: number;
}

export interface SongMapCue {
  t: number;
  type: 'drop' | 'build' | 'break';
}

/** A song beat by beat: beat i lies at `off` + i × 60 / `bpm`, and bar b begins with beat 4 × b. */
export interface SongMapRecord {
  v: number;
  name: TrackName;
  /** When it was made, in milliseconds since 1970. */
  at: number;
  bpm: number;
  off: number;
  beats: number;
  /** By how many beats the given grid was moved to the bars' starts. */
  shift: number;
  /** In order and without gaps. */
  sections: readonly SongMapSection[];
  /** The beats on which the kick pauses. */
  gaps: readonly number[];
  cues: readonly SongMapCue[];
  /** A character for each beat, to be read with `val`: kick, sub-bass, the kick's tail, offbeat bass, … */
  k: string;
  s: string;
  t: string;
  o: string;
  /** … clap or snare, hi-hats, lead and loudness. */
  c: string;
  h: string;
  l: string;
  d: string;
}

export type BeatValue = 'k' | 's' | 't' | 'o' | 'c' | 'h' | 'l' | 'd';

export interface SongMaps {
  /**
   * As `analyze`, for mono samples and a grid that are at hand: its tempo, and any start of a bar in seconds. Null for
   * less than ten seconds or without a tempo. Holds the caller up.
   */
  buildMap(
    samples: Float32Array,
    rate: number,
    grid: { bpm: number; off: number } | null,
  ): Omit<SongMapRecord, 'name' | 'at'> | null;
  readonly VER: number;
  /** The map that is there, or a new one of the track's file; null when that can't be read. */
  analyze(name: TrackName, address: string): Promise<SongMapRecord | null>;
  /** What is in memory; asks for nothing. */
  get(name: TrackName): SongMapRecord | null;
  /** As `get`, but looks at what the device has stored as well. */
  load(name: TrackName): Promise<SongMapRecord | null>;
  /** A beat's value from 0 to 1. */
  val(map: SongMapRecord | null, key: BeatValue, beat: number): number;
  sectionAt(map: SongMapRecord | null, bar: number): SongMapSection | null;
  clear(): void;
  forget(name: TrackName): void;
  isPending(name: TrackName): boolean;
  /** Calls back with each map that was made; there is no way to end it. */
  onReady(callback: (name: TrackName, map: SongMapRecord) => void): void;
}

/** One record for the whole page, which changes in place; levels from 0 to 1. */
export interface BeatReading {
  /** Whether there is any sound to listen to. */
  ok: boolean;
  /** The bass, relative to the loudest and quietest of late. */
  level: number;
  /** How strongly the bass rises. */
  punch: number;
  /** Whether the last look found a kick. Compare `beatId`, which counts them: another caller may have looked since. */
  beat: boolean;
  beatId: number;
  /** Of the last kick. */
  strength: number;
}

/** Steps of bass since the last call, the oldest first: milliseconds of the page's clock, and seconds of length. */
export type BeatSource = (now: number) => readonly { level: number; at: number; length: number }[] | null;

export interface BeatDetector {
  /** The reading, brought up to date; `now` as of `performance.now()`. */
  tick(now?: number): BeatReading;
  /** Whether the player's sound can be listened to. */
  attach(): boolean;
  /** What the detector holds, for a look inside. */
  readonly state: object;
  /** Listens to something else than the player's sound, until called without a source. */
  setSource(source?: BeatSource | null): void;
}

export interface TransitionSettings {
  mode: 'off' | 'crossfade' | 'smart';
  /** Of a plain crossfade. */
  seconds: number;
  smoothPause: boolean;
  normalize: boolean;
  style: 'party' | 'smooth';
  /** Whether tempos may meet in the middle. */
  bridge: boolean;
  /** Bars for which both songs play; 0 for none. */
  mashup: 0 | 8 | 16 | 32;
  shorten: 'full' | '2min' | '1min';
  fx: boolean;
  /** Of how many songs ahead the best may come next; 0 for none. */
  order: 0 | 3 | 5;
  /** How many mixes the user has rated by hand. */
  rated?: number;
}

export type MixKind = 'beat' | 'bridge' | 'cut' | 'echo' | 'build' | 'brake' | 'fade';
export type MixTechnique = 'blend' | 'introOver' | 'outroUnder' | 'cut' | 'echo' | 'build' | 'brake' | 'fade';

/** What the server learned from everybody's ratings; a bucket names two styles and how their tempos meet. */
export interface MixLearnRecord {
  /** How many ratings there were. */
  n: number;
  b: Readonly<Record<string, { avoid?: readonly MixTechnique[]; prefer?: 'echo' | 'cut'; maxBars?: 8 | 16 }>>;
}

export interface PlanOptions
  extends Partial<Pick<TransitionSettings, 'bridge' | 'mashup' | 'shorten' | 'fx' | 'seconds'>> {
  /** By default true; false for the smooth style. */
  party?: boolean;
  /** Whether a short beginning or end may be lengthened by a loop. */
  loops?: boolean;
  learn?: MixLearnRecord | null;
}

interface MixLoop {
  start: number;
  bars: 2 | 4;
  times: number;
}

/** One smart change of songs. "Old" and "new" say in which of the two a time lies. */
export interface MixPlan {
  kind: MixKind;
  tech: MixTechnique;
  /** Old: when it begins, and its length. */
  start: number;
  L: number;
  /** Playback rates meanwhile; `rate` is the new song's too. */
  rate: number;
  rateIn: number;
  rateOut: number;
  beatmatch: boolean;
  /** New: where it stands at `start`, or at the cut. */
  inOffset: number;
  /** The share of the change after which the basses swap. */
  swap: number;
  /** Of the overlap; 0 for cuts and fades. */
  bars: number;
  /** A beat's length in the old and in the new song. */
  beatO: number;
  beatI: number;
  mashBars: number;
  /** The old song's change of tempo before `start`: its length and when it begins. */
  preRamp: number;
  rampStart: number;
  fx: boolean;
  /** Whether the keys go together, or hurt. */
  harmonic: boolean;
  clash: boolean;
  party: boolean;
  /** 2 when the new song is about twice as fast, 0.5 when the old one is. */
  rType: 1 | 2 | 0.5;
  /** 1 when the new song's mids are to be lowered during the overlap. */
  midCut: 0 | 1;
  loopOut: MixLoop | null;
  loopIn: MixLoop | null;
  /** Old: the end of its last main part, when the new song is heard first, and when the old one falls silent. */
  mixOut: number;
  inAt: number;
  outEnd: number;
  /** New: where it stands at `inAt`. */
  inPos: number;
  /** The reason in German. */
  why: string;
  /** The same in the user's language. */
  reason: string;
  bucket: string;
  /** Whether ratings changed the choice. */
  learned: boolean;
}

/** A song's parts as the planner reckons with them, be they analysed or estimated. */
export interface SongStructure extends SongParts {
  /** 0 without a tempo. */
  bpm: number;
  /** A bar's length. */
  bar: number;
  end: number;
  /** As `mainStart` and `mainEnd`. */
  drop: number;
  cueOut: number;
  anchor: number;
  introKind: EndKind | 'unknown';
  outroKind: EndKind | 'unknown' | 'fade';
  fadeStart: number | null;
  bars: BarLevels | null;
  /** Whether it was analysed. */
  full: boolean;
  /** To a bar or an eight-bar phrase: below 0 the one before, above 0 the one after, else the nearest. */
  snapBar(time: number, direction: number): number;
  snapPhrase(time: number, direction: number): number;
}

export interface MixPlanner {
  /** Plans the change from a song that is `duration` long and stands at `now`. Either analysis may have gaps. */
  make<Analysis extends Partial<MixAnalysis>>(
    old: Analysis,
    next: Analysis,
    duration: number,
    now?: number,
    options?: PlanOptions,
    match?: (old: Analysis, next: Analysis) => Pick<MixMatch, 'key' | 'style'> | null,
  ): MixPlan;
  struct(analysis: Partial<MixAnalysis>, duration: number): SongStructure;
  /** Mean kick and lead levels over some bars, and the highest lead level, from 0 to 1. */
  win(song: SongStructure, time: number, bars: number): { K: number; L: number; Lmax: number } | null;
}

/** The last transition; only those of the smart kind know keys and tempos. */
export interface LastMix {
  id: string;
  from: TrackName;
  to: TrackName;
  /** In milliseconds since 1970. */
  at: number;
  smart: boolean;
  beatmatch: boolean;
  kind: MixKind;
  /** Empty for a plain crossfade, as are reason and bucket. */
  tech: MixTechnique | '';
  why: string;
  reason: string;
  bucket: string;
  bars: number;
  /** Bars for which both songs played. */
  mash: number;
  learned: boolean;
  /** How it was rated, or why it can't be any more. */
  rated: 'thumb' | 'skip' | 'listen' | 'old' | 'gone' | null;
  thumb?: 1 | -1;
  harmonic: boolean;
  keyFrom: string | null;
  keyTo: string | null;
  /** Of the old song; false for a plain crossfade. */
  bpm: number | null | false;
  /** The new song's playback rate meanwhile. */
  rate: number;
  /** Seconds from the new song's start to the end of the mix. */
  L: number;
}

export interface MixEvent extends LastMix {
  rateable: boolean;
  bpmTo: number | null;
}

/** A song that was pulled forward because it follows the current one best. */
export interface SmartOrderMove {
  from: TrackName;
  pulled: TrackName;
  skipped: TrackName;
  /** In German, for the user. */
  reason: string;
  /** The match of the pulled song, and of the one that would have come. */
  score: number;
  base: number;
  /** In milliseconds since 1970. */
  at: number;
}

export interface Transitions {
  readonly settings: TransitionSettings;
  set(changes: Partial<TransitionSettings>): void;
  /** Rates the last mix; false when there is none, or another one than the given. */
  rate(rating: 1 | -1, id?: string): boolean;
  readonly lastMix: LastMix | null;
  /** Plans with the user's settings, and adds what it planned with. */
  makePlan(
    old: MixAnalysis,
    next: MixAnalysis,
    duration: number,
    now: number,
    oldName: TrackName,
    nextName: TrackName,
  ): MixPlan & { o: MixAnalysis; inc: MixAnalysis; match: MixMatch | null };
  trackUrl(name: TrackName): string;
  /** Pulls a song forward that follows the current one better; tries once for each. */
  maybeReorder(): void;
  /** For a look inside: how often a song was pushed back, and those that the user put where they are. */
  readonly _state: object;
  readonly _deferred: ReadonlyMap<TrackName, number>;
  readonly _locked: ReadonlySet<TrackName>;
}

export interface HotCue {
  /** From 0 for A to 3 for D. */
  i: number;
  t: number;
  /** Whether it comes from the song map instead of the user. */
  auto: boolean;
}

export interface HotCues {
  cues(name: TrackName): HotCue[];
  /** These concern the current track. */
  setCue(cue: number, time: number): void;
  delCue(cue: number): void;
  /** False when there is no such cue. */
  jump(cue: number): boolean;
  startLoop(bars: number): void;
  stopLoop(): void;
  readonly loop: { a: number; b: number; bars: number; track: TrackName } | null;
  /** Orders the rest of the queue by energy: from calm to a peak, and down a little. */
  partyCurve(): Promise<void>;
  /** From 0 to 1. */
  energyOf(name: TrackName): number | null;
}

declare global {
  interface Window {
    KavoronMixAnalyzer?: MixAnalyzer;
    KavoronSongMap?: SongMaps;
    KavoronBeat?: BeatDetector;
    KavoronMixPlan?: MixPlanner;
    KavoronCrossfade?: Transitions;
    KavoronHotCues?: HotCues;
    /** The transition in the top bar, and the question how it was. */
    KavoronMixBadge?: {
      show(mix: MixEvent): void;
      clear(instant?: boolean): void;
      showRate(mix: MixEvent): void;
      hideRate(): void;
    };
    /** The transition in the fullscreen player. */
    KavoronFsMix?: { show(mix: MixEvent): void; clear(): void };
  }

  interface WindowEventMap {
    /** A transition's new song begins, with or without a plan. */
    'kavoron-mix': CustomEvent<MixEvent>;
    /** A transition was cut short. */
    'kavoron-mix-cancel': Event;
    'kavoron-smart-order': CustomEvent<SmartOrderMove>;
  }
}
