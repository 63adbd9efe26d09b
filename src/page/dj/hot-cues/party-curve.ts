/** Orders what is to come by energy: it begins calmly, rises to a peak, and comes down a little. */
import './party-curve.css';
import { clamp } from '../../../shared/clamp';
import type { TrackName } from '../../../shared/records';
import { trackAddress } from '../../core/addresses';
import { page, state } from '../../core/page';
import { t, tf } from '../../core/text';
import { changeQueue } from '../../player/queue/change-queue';
import { analysisOf, analyzeTrack } from '../analysis/analysis';
import { songMapOf } from '../song-map/song-map';

const LEAST_SONGS = 3;
/** How many songs are analysed when too few are known. */
const MOST_ANALYSED = 12;
/** Where the peak lies, from 0 for the first song to 1 for the last. */
const PEAK = 0.7;

/** From 0 to 1; null while nothing is known of the song. */
export function energyOf(name: TrackName): number | null {
  const analysis = analysisOf(name);
  const map = songMapOf(name);
  const known: number[] = Number.isFinite(analysis?.energy) ? [analysis?.energy ?? 0] : [];
  const bars = map?.sections.reduce((sum, { s, e }) => sum + e - s, 0);
  if (map && bars) known.push(map.sections.reduce((sum, { s, e, en }) => sum + en * (e - s), 0) / bars);
  if (known.length === 0) return null;
  const energy = known.reduce((sum, each) => sum + each, 0) / known.length;
  const tempo = clamp(((analysis?.bpm || map?.bpm || 0) - 90) / 80);
  return clamp(0.8 * energy + 0.2 * tempo);
}

/** Which rank by energy is wanted at a place; both go from 0 to 1. */
const wantedRank = (place: number) =>
  place < PEAK ? 0.25 + (0.75 * place) / PEAK : 1 - (0.35 * (place - PEAK)) / (1 - PEAK);

/** The songs of a set, given from calm to wild. */
function arrange(songs: readonly TrackName[]): TrackName[] {
  const last = songs.length - 1;
  const left = songs.map((name, i) => ({ name, rank: i / last }));
  return songs.map((_, i) => {
    const wanted = wantedRank(i / last);
    const distances = left.map(({ rank }) => Math.abs(rank - wanted));
    const [nearest] = left.splice(distances.indexOf(Math.min(...distances)), 1);
    return nearest?.name ?? '';
  });
}

export async function orderByPartyCurve(): Promise<void> {
  const { currentQueue: queue, currentIndex } = state;
  if (queue.length === 0) return page.showToast(t('Die Warteschlange ist leer'));
  const rest = queue.slice(currentIndex + 1);
  if (rest.length < LEAST_SONGS) return page.showToast(t('Zu wenige Songs in der Warteschlange'));

  const songs = rest.map((name) => ({ name, energy: energyOf(name) }));
  const known = songs.flatMap(({ name, energy }) => (energy === null ? [] : { name, energy }));
  const unknown = songs.filter(({ energy }) => energy === null).map(({ name }) => name);
  if (known.length < LEAST_SONGS) {
    page.showToast(t('Songs werden erst analysiert – gleich nochmal versuchen'));
    for (const name of unknown.slice(0, MOST_ANALYSED)) {
      analyzeTrack(name, trackAddress(name)).catch(() => {});
    }
    return;
  }

  known.sort((one, other) => one.energy - other.energy);
  const set = arrange(known.map(({ name }) => name));
  // The page shows the new order already, whatever the host says.
  const ordered = [...queue.slice(0, currentIndex + 1), ...set, ...unknown];
  await changeQueue(ordered).catch(() => {});
  // Another device that plays keeps its order, and the user has heard of that.
  if (ordered.some((name, index) => name !== state.currentQueue[index])) return;
  page.showToast(
    unknown.length > 0
      ? tf('Party-Kurve: {0} Songs geordnet, {1} noch ohne Analyse ans Ende', set.length, unknown.length)
      : tf('Party-Kurve: {0} Songs geordnet', set.length),
  );
}
