/** Keeps what the user puts on the songs' maps for the lights. */
import type { TrackName } from '../../../shared/records';
import { readJson, writeJson } from '../../core/storage';
import type { LightCue, LightShow } from '../../facades/lights';
import { cueType } from '../light-core/hearing/light-cues';
import { emit } from './light-events';
import { lightMapOf } from './song-maps';

const KEY = 'kavoron_licht_cues';
/** Closer together, two cues are in the same place. */
const SAME_PLACE = 0.05;

type Cues = readonly LightCue[];
const NONE: Cues = [];

const isCue = (cue: Partial<LightCue> | null) => typeof cue?.t === 'number' && typeof cue.type === 'string';

/** In the order in which they were put there. */
const stored = new Map<TrackName, Cues>(
  Object.entries(readJson(KEY) ?? {}).flatMap(([track, cues]) =>
    Array.isArray(cues) ? [[track, cues.filter(isCue)]] : [],
  ),
);
const sorted = new Map<TrackName, Cues>();

function change(track: TrackName, cues: Cues): void {
  if (cues.length > 0) stored.set(track, cues);
  else stored.delete(track);
  sorted.delete(track);
  writeJson(KEY, Object.fromEntries(stored));
  emit('cues', track);
}

/** By their time. */
export function getCues(track: TrackName): Cues {
  const cues = stored.get(track);
  if (!cues) return NONE;
  const known = sorted.get(track) ?? cues.toSorted((a, b) => a.t - b.t);
  sorted.set(track, known);
  return known;
}

/** On the song's nearest beat or bar, if it has a map. */
function snap(track: TrackName, time: number, toBar: boolean): number {
  const map = lightMapOf(track);
  if (!map) return time;
  const step = (toBar ? 4 : 1) * (60 / map.bpm);
  return map.off + Math.round((time - map.off) / step) * step;
}

export const addCue: LightShow['addCue'] = (track, time, type, value) => {
  const kind = cueType(type);
  if (!track || !kind) return null;
  const t = Math.max(0, snap(track, time, kind.bar === true));
  const isReplaced = (cue: LightCue) => cueType(cue.type)?.g === kind.g && Math.abs(cue.t - t) < SAME_PLACE;
  const cue = { t: Number(t.toFixed(3)), type, ...(value && { v: value }) };
  change(track, [...(stored.get(track) ?? []).filter((other) => !isReplaced(other)), cue]);
  return cue;
};

export const delCue: LightShow['delCue'] = (track, time, tolerance = 0.5) => {
  const cues = stored.get(track) ?? [];
  let nearest: LightCue | undefined;
  let distance = tolerance;
  for (const cue of cues) {
    if (Math.abs(cue.t - time) > distance) continue;
    distance = Math.abs(cue.t - time);
    nearest = cue;
  }
  if (nearest)
    change(
      track,
      cues.filter((cue) => cue !== nearest),
    );
  return nearest !== undefined;
};

export function clearCues(track: TrackName): void {
  if (stored.has(track)) change(track, NONE);
}
