/** The analyses that the device keeps, by the tracks' names. */
import type { TrackName } from '../../../shared/records';
import { readJson, writeJson, writeText } from '../../core/storage';
import type { MixAnalysis } from '../../facades/dj';

const KEY = 'kavoron_mix_analysis_v4';
const OLDER_KEYS = ['kavoron_mix_analysis_v2', 'kavoron_mix_analysis_v3'];
const MOST_TRACKS = 3000;

/** In the order in which the tracks were first added, of which the oldest give way. */
let known: Map<TrackName, MixAnalysis> | undefined;

const isAnalysis = (value: unknown): value is MixAnalysis => value instanceof Object && 'bpm' in value;

/** Reading thousands of analyses takes a moment, which the page's start can do without. */
export function knownTracks(): Map<TrackName, MixAnalysis> {
  known ??= new Map(
    Object.entries(readJson(KEY) ?? {}).filter((entry): entry is [TrackName, MixAnalysis] =>
      isAnalysis(entry[1]),
    ),
  );
  return known;
}

export function forgetOlderVersions(): void {
  for (const key of OLDER_KEYS) writeText(key, null);
}

/** When the storage is full, the analyses last until the page closes. */
export function saveKnownTracks(): void {
  const tracks = knownTracks();
  for (const name of tracks.keys()) {
    if (tracks.size <= MOST_TRACKS) break;
    tracks.delete(name);
  }
  writeJson(KEY, Object.fromEntries(tracks));
}
