/**
 * What the parts of the light show share: `hearing` follows the music, `painting` lights the heads by it, and `stage` makes
 * DMX values of that. The page has one rig, and each test makes its own: nothing in this folder reaches the page, so that a
 * whole song's show can be computed in a moment. Times are seconds of the page's clock.
 */
import type { TrackName } from '../../../shared/records';
import type { MixAnalysis, SongMapRecord } from '../../facades/dj';
import type {
  Fixture,
  HeadState,
  LightColor,
  LightCue,
  LightEvents,
  LightSettings,
  ManualState,
  MusicState,
  ProgramState,
} from '../../facades/lights';
import { headCount } from '../fixtures/heads';
import { type Hearing, newHearing } from './hearing-state';

/** What somebody elsewhere has asked for: a colour until a time (0 for "until changed"), and a mode. */
interface RemoteWishes {
  col: string;
  colUntil: number;
  mode: string;
}

/** What is known of the track that plays; the parts of the show get it on each tick. */
export type TrackFacts = Pick<MixAnalysis, 'bpm' | 'style'> & Partial<MixAnalysis>;

export interface LightRig {
  /** Replaced as a whole when the user loads a setup: read it anew each time. */
  settings: LightSettings;
  readonly manual: ManualState;
  readonly music: MusicState;
  /** What the analysis of the music remembers from tick to tick. */
  readonly hearing: Hearing;
  readonly programs: ProgramState;
  readonly remote: RemoteWishes;
  readonly heads: Map<string, HeadState[]>;
  /** Until when fog machines run, and when the last burst began. */
  readonly fog: { until: number; last: number };
  /** The colours of the current track's cover, once they are known. */
  coverColors: readonly LightColor[] | null;
  /** A track's map if it is in memory. */
  songMap(track: TrackName): SongMapRecord | null;
  /** A track's own cues by their time. */
  cues(track: TrackName): readonly LightCue[];
  emit<Name extends keyof LightEvents>(event: Name, ...data: LightEvents[Name]): void;
}

/** A rig at rest. */
export const newRig = (own: Pick<LightRig, 'settings' | 'songMap' | 'cues' | 'emit'>): LightRig => ({
  manual: {
    blackout: false,
    flash: false,
    strobe: false,
    fog: false,
    fx: null,
    demo: false,
    parProg: null,
    mhProg: null,
    identify: null,
    test: null,
    cal: null,
  },
  music: {
    playing: false,
    track: '',
    remote: '',
    t: 0,
    bass: 0,
    mid: 0,
    high: 0,
    kick: 0,
    kickS: 0,
    kickNo: 0,
    kickRaw: 0,
    envF: 0,
    beatNo: 0,
    phase: 0,
    beat: false,
    bpm: 0,
    grid: false,
    map: false,
    beatPos: 0,
    sec: '',
    raw: false,
    gap: 0,
    lead: 0,
    level: 0,
    levelT: 0,
    drop: 0,
    lastDropT: -99,
    build: 0,
    energy: 0,
    genre: '',
  },
  hearing: newHearing(),
  programs: { par: 'pulse', mh: 'sweep', seed: 1, tPar: 0, tMh: 0, var: 0, bar0: 0 },
  remote: { col: '', colUntil: 0, mode: '' },
  heads: new Map(),
  fog: { until: 0, last: -999 },
  coverColors: null,
  ...own,
});

export const newHeadState = (): HeadState => ({
  dim: 0,
  r: 0,
  g: 0,
  b: 0,
  uv: 0,
  strobe: 0,
  pan: 0.5,
  tilt: 0.5,
  gobo: 0,
  fog: 0,
  spin: 0,
  lon: 0,
  lpat: 0,
  lx: 0.5,
  ly: 0.5,
  lrot: 0,
  lzoom: 0.5,
  lcol: 0,
});

/** What a fixture's heads show; new ones are dark. */
export function headStates(rig: LightRig, fixture: Fixture): HeadState[] {
  const count = headCount(fixture);
  const known = rig.heads.get(fixture.id);
  if (known?.length === count) return known;
  const heads = Array.from({ length: count }, newHeadState);
  rig.heads.set(fixture.id, heads);
  return heads;
}
