/** Repeats some bars of the song, in time with its beat. */
import { clamp } from '../../../shared/clamp';
import type { TrackName } from '../../../shared/records';
import { page, state } from '../../core/page';
import { tf } from '../../core/text';
import { playsElsewhere } from '../../player/playback/what-plays';
import { beatGridOf } from './cue-grid';
import { cuedTrack } from './cue-list';

const PACE = 8;
/** In seconds: a step back is made this early, before what follows can be heard. */
const EARLY = 0.012;
const BAR_WITHOUT_BEAT = 2;
const SHORTEST = 0.25;
const LONGEST = 32;

interface BeatLoop {
  /** Start and end in seconds. */
  a: number;
  b: number;
  bars: number;
  track: TrackName;
}

let loop: BeatLoop | null = null;
let timer: ReturnType<typeof setInterval> | undefined;

const listeners = new Set<() => void>();

export function onLoopChange(listener: () => void): void {
  listeners.add(listener);
}

export const runningLoop = (): BeatLoop | null => loop && { ...loop };

function change(next: BeatLoop | null): void {
  loop = next;
  clearInterval(timer);
  if (loop) timer = setInterval(stayInside, PACE);
  for (const listener of listeners) listener();
}

/** As many bars as asked for, or the half of them, and so on: a loop beyond the song's end would never come back. */
function show(track: TrackName, a: number, bar: number, wanted: number): void {
  let bars = clamp(wanted, SHORTEST, LONGEST);
  while (a + bars * bar > state.audioEl.duration && bars > SHORTEST) bars /= 2;
  change({ a, b: a + bars * bar, bars, track });
  page.showToast(tf('Loop: {0} Takte', bars < 1 ? `1/${Math.round(1 / bars)}` : bars));
}

function stayInside(): void {
  const { audioEl } = state;
  if (!loop || cuedTrack() !== loop.track || playsElsewhere()) {
    stopLoop();
    return;
  }
  const { a, b } = loop;
  // Whoever is far behind the end comes back at the same place of the bar.
  if (audioEl.currentTime >= b - EARLY) audioEl.currentTime = a + ((audioEl.currentTime - b) % (b - a));
}

/** From the start of the bar that plays. Another device's music can't be turned back that exactly. */
export function startLoop(bars: number): void {
  const track = cuedTrack();
  if (track === null || playsElsewhere() || !(bars > 0)) return;
  const { currentTime: now } = state.audioEl;
  const grid = beatGridOf(track);
  const bar = grid ? 4 * grid.beat : BAR_WITHOUT_BEAT;
  // A moment that lies a hair before a bar belongs to it.
  const start = grid ? grid.off + Math.floor((now - grid.off) / bar + 1e-6) * bar : now;
  show(track, Math.max(0, start), bar, bars);
}

export function resizeLoop(factor: 0.5 | 2): void {
  if (!loop) return;
  const { a, b, bars, track } = loop;
  show(track, a, (b - a) / bars, bars * factor);
  if (state.audioEl.currentTime > loop.b) state.audioEl.currentTime = a;
}

export function stopLoop(): void {
  if (loop) change(null);
}
