/** Quiet and loud songs sound equally loud. */
import { clamp } from '../../../shared/clamp';
import type { TrackName } from '../../../shared/records';
import { state } from '../../core/page';
import { analysisOf } from '../analysis/analysis';
import { moveTo, setNow } from './gain-curves';
import { settings } from './transition-settings';
import { engine } from './transition-state';
import { busyElsewhere } from './what-follows';

/** In dB. */
const TARGET = -13;
const [LOWEST, HIGHEST] = [0.45, 1.12];
/** Of the mix filter that nobody hears. */
export const OPEN = 10;

function gainOf(name: TrackName): number {
  if (!settings.normalize || settings.mode === 'off') return 1;
  const loudness = analysisOf(name)?.loudness;
  if (typeof loudness !== 'number' || !Number.isFinite(loudness)) return 1;
  return clamp(10 ** ((TARGET - loudness) / 20), LOWEST, HIGHEST);
}

/** What the player's own gain is while nothing moves it. */
export const levelTarget = (): number =>
  engine.levelFor === state.currentTrackName && engine.level !== null ? engine.level : 1;

/** The next song's gain beside one that already plays: no song makes the music jump. */
export function levelBeside(present: number, from: TrackName, to: TrackName): number {
  if (!settings.normalize || !analysisOf(from) || !analysisOf(to)) return present;
  return clamp((present * gainOf(to)) / gainOf(from), 0.5, 1.25);
}

export function setLevel(name: TrackName | null, level: number): void {
  engine.level = level;
  engine.levelFor = name;
}

/** Levels the current track anew. What else plays on the player's element is left as it is. */
export function levelCurrentTrack(): void {
  const { currentTrackName: name } = state;
  setLevel(name, name && !busyElsewhere() ? gainOf(name) : 1);
}

/** The player's own way is as if there were no transitions: at once, or within some seconds. */
export function resetMainChain(seconds = 0): void {
  if (engine.levelFor !== state.currentTrackName) levelCurrentTrack();
  const gain = state.mainFadeGain?.gain;
  if (seconds > 0) moveTo(gain, levelTarget(), seconds);
  else setNow(gain, levelTarget());
  setNow(state.mainMixFilter?.frequency, OPEN);
}
