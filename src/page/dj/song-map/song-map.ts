/** Maps songs beat by beat, with their sections, and keeps the maps. */
import { messageOf } from '../../../shared/message-of';
import type { TrackName } from '../../../shared/records';
import type { SongMapRecord } from '../../facades/dj';
import { analysisOf } from '../analysis/analysis';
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
  const { bpm, beatOffset = 0 } = analysisOf(name) ?? {};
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

/** The map that is there, or a new one of the track's file; null when that can't be read. */
export async function mapSong(name: TrackName, address: string): Promise<SongMapRecord | null> {
  if (!name || !address) return null;
  const known = maps.get(name);
  if (known) return known;
  const job = pending.get(name) ?? loadOrMake(name, address);
  pending.set(name, job);
  return job;
}

/** What is in memory; asks for nothing. */
export const songMapOf = (name: TrackName): SongMapRecord | null => maps.get(name) ?? null;

export const isBeingMapped = (name: TrackName): boolean => pending.has(name);

export function forgetMap(name: TrackName): void {
  maps.delete(name);
  deleteMap(name);
}

export function startSongMap(): void {
  window.KavoronSongMap = {
    buildMap,
    VER: MAP_VERSION,
    analyze: mapSong,
    get: songMapOf,
    load,
    val: valueAt,
    sectionAt,
    clear() {
      maps.clear();
      deleteAllMaps();
    },
    forget: forgetMap,
    isPending: isBeingMapped,
    onReady: (callback) => {
      listeners.push(callback);
    },
  };
}
