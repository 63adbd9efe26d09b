/** Maps songs beat by beat, with their sections, and keeps the maps. */
import { messageOf } from '../../../shared/message-of';
import type { TrackName } from '../../../shared/records';
import type { SongMapRecord, SongMaps } from '../../facades/dj';
import { inTurn } from '../analysis/track-turns';
import { buildMap, MAP_VERSION } from './build-map';
import { mapAside } from './map-aside';
import { deleteAllMaps, deleteMap, readMap, storeMap } from './map-store';
import { sectionAt, valueAt } from './map-values';

const maps = new Map<TrackName, SongMapRecord>();
const pending = new Map<TrackName, Promise<SongMapRecord | null>>();
const listeners: ((name: TrackName, map: SongMapRecord) => void)[] = [];

async function load(name: TrackName): Promise<SongMapRecord | null> {
  const known = maps.get(name);
  if (known) return known;
  const stored = await readMap(name);
  if (stored?.v !== MAP_VERSION) return null;
  maps.set(name, stored);
  return stored;
}

async function make(name: TrackName, address: string, signal: AbortSignal): Promise<SongMapRecord | null> {
  const { bpm, beatOffset = 0 } = window.KavoronMixAnalyzer?.get(name) ?? {};
  const grid = bpm && bpm > 40 ? { bpm, off: beatOffset } : null;
  const built = await mapAside({ address: new URL(address, location.href).href, grid }, signal);
  if (!built) return null;
  const map = { ...built, name, at: Date.now() };
  maps.set(name, map);
  storeMap(map);
  for (const listener of listeners) {
    try {
      listener(name, map);
    } catch (failure) {
      console.warn('[Song-Karte]', name, failure);
    }
  }
  return map;
}

async function loadOrMake(name: TrackName, address: string): Promise<SongMapRecord | null> {
  try {
    return (await load(name)) ?? (await inTurn(name, (signal) => make(name, address, signal)));
  } catch (failure) {
    console.warn('[Song-Karte] Analyse fehlgeschlagen:', name, messageOf(failure));
    return null;
  } finally {
    pending.delete(name);
  }
}

async function analyze(name: TrackName, address: string): Promise<SongMapRecord | null> {
  if (!name || !address) return null;
  const known = maps.get(name);
  if (known) return known;
  const job = pending.get(name) ?? loadOrMake(name, address);
  pending.set(name, job);
  return job;
}

const songMaps: SongMaps = {
  buildMap,
  VER: MAP_VERSION,
  analyze,
  get: (name) => maps.get(name) ?? null,
  load,
  val: valueAt,
  sectionAt,
  clear() {
    maps.clear();
    deleteAllMaps();
  },
  forget(name) {
    maps.delete(name);
    deleteMap(name);
  },
  isPending: (name) => pending.has(name),
  onReady: (callback) => {
    listeners.push(callback);
  },
};

export function startSongMap(): void {
  window.KavoronSongMap = songMaps;
}
