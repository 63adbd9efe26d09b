/** The analyses that the device keeps, by the tracks' names. */
import type { TrackName } from '../../../shared/records';
import { isSeen, onSeenChange } from '../../core/seen';
import { readJson, readText, writeJson, writeText } from '../../core/storage';
import type { MixAnalysis } from '../../facades/dj';

const KEY = 'kavoron_mix_analysis_v4';
const OLDER_KEYS = ['kavoron_mix_analysis_v2', 'kavoron_mix_analysis_v3'];
const MOST_TRACKS = 3000;
/**
 * In characters. Storing more takes longer than a frame, and the browser then leaves settings unwritten for minutes. So it
 * waits until nobody sees the page, or it closes.
 */
const QUICKLY_STORED = 500_000;

/** In the order in which the tracks were first added, of which the oldest give way. */
let known: Map<TrackName, MixAnalysis> | undefined;
let isStored = true;

export const isAnalysis = (value: unknown): value is MixAnalysis => value instanceof Object;

/** Reading thousands of analyses takes a moment, which the page's start can do without. */
export function knownTracks(): Map<TrackName, MixAnalysis> {
  known ??= new Map(
    Object.entries(readJson(KEY) ?? {}).filter((entry): entry is [TrackName, MixAnalysis] =>
      isAnalysis(entry[1]),
    ),
  );
  return known;
}

function store(): void {
  isStored = true;
  writeJson(KEY, Object.fromEntries(knownTracks()));
}

/** When the storage is full, the analyses last until the page closes. */
export function saveKnownTracks(): void {
  const tracks = knownTracks();
  for (const name of tracks.keys()) {
    if (tracks.size <= MOST_TRACKS) break;
    tracks.delete(name);
  }
  isStored = false;
  if ((readText(KEY)?.length ?? 0) <= QUICKLY_STORED) store();
}

export function forgetKnownTracks(): void {
  knownTracks().clear();
  store();
}

export function startKnownTracks(): void {
  for (const key of OLDER_KEYS) writeText(key, null);
  const storeLate = () => {
    if (!isStored) store();
  };
  onSeenChange(() => {
    if (!isSeen()) storeLate();
  });
  addEventListener('pagehide', storeLate);
}
