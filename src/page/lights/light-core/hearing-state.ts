/** What the analysis of the music hears, and what it remembers of it. Times are seconds of the page's clock. */
import type { TrackName } from '../../../shared/records';
import type { MixAnalysis, SongMapRecord } from '../../facades/dj';
import type { LightCue } from '../../facades/lights';

/** How loud the parts of the sound are, from 0 to 1; `kick` is the bass alone, and may exceed 1. */
export interface SoundLevels {
  bass: number;
  mid: number;
  high: number;
  loud: number;
  kick: number;
}

/** What there is to hear on a tick. */
export interface Heard {
  /** "~ext" for another sound than a track's, of which nothing but its levels is known. */
  track: TrackName;
  /** The device whose music this is, if it isn't this one's. */
  remote: string;
  /** Whether the track plays. Another sound plays while it is loud. */
  playing: boolean;
  /** Where in the track, in seconds. */
  position: number;
  /** Null while nothing can be measured. */
  levels: SoundLevels | null;
  /** Counts the beats that were heard; null where nobody listens for them. */
  beatId: number | null;
  analysis: MixAnalysis | null;
  /** Another track has begun, or is to be taken up anew. */
  onTrack?(track: TrackName): void;
}

/** The track name that stands for another sound than the player's, and the one of the demonstration. */
export const OUTSIDE = '~ext';
export const DEMO = '~demo';

/** Whether a name stands for a song that has a map, a cover and an analysis. */
export const isTrack = (name: string): boolean => name !== '' && name !== OUTSIDE && name !== DEMO;

export interface Hearing {
  /** The last moment at which another sound was loud. */
  lastLoud: number;
  /** Slow averages: of the loudness, the bass, the highs and the kick. */
  loudness: number;
  bass: number;
  high: number;
  kickMean: number;
  /** The loudest of late, and the bass while there is one: a break lasts longer than its average. */
  peak: number;
  fullBass: number;
  kickT: number;
  /** The last beat that was heard, which one it was, and how far apart they are. */
  beatT: number;
  beatId: number;
  interval: number;
  /** Whether the analysed drop of the track has come. */
  dropDone: boolean;
  /** The build-up that is heard: since when (0 for none), and for how long nothing has confirmed it. */
  buildT: number;
  buildLost: number;
  /** The genre that the tempo suggests, and for how many beats it has. */
  genre: string;
  genreBeats: number;
  /** The track whose map gave the genre. */
  genreOf: TrackName | null;
  demoT: number;

  /** While a song map leads: the map, its kick, and what was done last. */
  map: SongMapRecord | null;
  mapKick: number;
  mapBeat: number | undefined;
  offbeatDone: boolean;
  sectionKey: string;
  sectionBefore: string;
  cues: CueState;
}

/** What the user's own cues ask for. */
interface CueState {
  /** Where they were last looked at, in seconds of the track. */
  position: number | undefined;
  /** The one that lasts. */
  active: LightCue | null;
  mode: string;
  color: string;
  flashT: number;
  /** The last drop, and the section that it turned into one. */
  dropT: number;
  dropKey: string;
}

export const newHearing = (): Hearing => ({
  lastLoud: -9,
  loudness: 0,
  bass: 0,
  high: 0,
  kickMean: 0,
  peak: 0.25,
  fullBass: 0,
  kickT: 0,
  beatT: 0,
  beatId: -1,
  interval: 0.5,
  dropDone: false,
  buildT: 0,
  buildLost: 0,
  genre: '',
  genreBeats: 0,
  genreOf: null,
  demoT: 0,
  map: null,
  mapKick: 0,
  mapBeat: undefined,
  offbeatDone: false,
  sectionKey: '',
  sectionBefore: '',
  cues: { position: undefined, active: null, mode: '', color: '', flashT: -99, dropT: 0, dropKey: '' },
});
