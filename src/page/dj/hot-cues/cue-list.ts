/** A song's four cues: the user's own or, until there is one, those that its map suggests. */
import type { TrackName } from '../../../shared/records';
import { API, page, state } from '../../core/page';
import { readSettings, writeJson } from '../../core/storage';
import { tf } from '../../core/text';
import type { HotCue, SectionType } from '../../facades/dj';
import { servedSource, startOwnQueue } from '../../player/playback/sources';
import { songMapOf } from '../song-map/song-map';
import { beatGridOf } from './cue-grid';

const KEY = 'kavoron_hotcues_v1';
export const LETTERS = ['A', 'B', 'C', 'D'] as const;

/** By track and the cue's number, in seconds. */
const own = new Map(Object.entries(readSettings<Record<TrackName, Record<string, number>>>(KEY, {})));

const listeners = new Set<() => void>();

export function onCueChange(listener: () => void): void {
  listeners.add(listener);
}

/** The song that the player's bars show; a station or a friend's music has no cues. */
export const cuedTrack = (): TrackName | null => (servedSource() ? null : state.currentTrackName || null);

export function cuesOf(name: TrackName): HotCue[] {
  const mine = own.get(name);
  const times = mine ? LETTERS.map((_, i) => mine[i]) : suggestCues(name);
  return times.flatMap((t, i) => (typeof t === 'number' ? { i, t, auto: !mine } : []));
}

/** The first drop, the break after it, the next drop and the outro. */
function suggestCues(name: TrackName): number[] {
  const map = songMapOf(name);
  if (!map) return [];
  const find = (from: number, ...types: SectionType[]) =>
    map.sections.find(({ s, type }) => s >= from && types.includes(type));
  const drop = find(0, 'drop');
  const pause = drop && find(drop.e, 'break', 'build');
  const nextDrop = pause && find(pause.e, 'drop');
  return [drop, pause, nextDrop, find(0, 'outro')].flatMap((section) =>
    section ? map.off + (section.s * 240) / map.bpm : [],
  );
}

function changeOwn(name: TrackName, cues: Record<string, number>): void {
  if (Object.keys(cues).length > 0) own.set(name, cues);
  else own.delete(name);
  writeJson(KEY, Object.fromEntries(own));
  for (const listener of listeners) listener();
}

/** On the nearest beat. */
export function setCue(cue: number, time: number): void {
  const name = cuedTrack();
  const letter = LETTERS[cue];
  if (name === null || !letter || !Number.isFinite(time)) return;
  const grid = beatGridOf(name);
  const snapped = grid ? grid.off + Math.round((time - grid.off) / grid.beat) * grid.beat : time;
  changeOwn(name, { ...own.get(name), [cue]: Math.round(Math.max(0, snapped) * 1000) / 1000 });
  page.showToast(tf('Hot Cue {0} gesetzt', letter));
}

export function deleteCue(cue: number): void {
  const name = cuedTrack();
  const cues = name === null ? undefined : own.get(name);
  if (name === null || cues?.[cue] === undefined) return;
  const { [cue]: _, ...others } = cues;
  changeOwn(name, others);
}

/** Plays on from the cue, also after a pause; false when there is none. */
export function playFromCue(cue: number): boolean {
  const name = cuedTrack();
  const found = name === null ? undefined : cuesOf(name).find(({ i }) => i === cue);
  if (!found) return false;
  // A player that refuses says so itself.
  playFromTime(found.t).catch(() => {});
  return true;
}

/** Plays on from there, wherever the music sounds. */
export async function playFromTime(time: number): Promise<void> {
  const sought = API.seek(time * 1000);
  const { playing } = await API.playerState();
  await sought;
  if (playing) return;
  startOwnQueue();
  await API.resume();
}
