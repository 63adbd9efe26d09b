/** Tempos that change slowly enough to go unnoticed, and one that falls like a stopped turntable's. */
import { clamp } from '../../../shared/clamp';
import { state } from '../../core/page';
import type { MixPlan } from '../../facades/dj';
import { analysisOf } from '../analysis/analysis';
import type { GhostPlayer } from './ghost-player';
import { LEAST_STRETCH, SLOWEST } from './in-step';
import { engine } from './transition-state';

/** In milliseconds. */
const RAMP_STEP = 100;
const GLIDE_STEP = 150;
const BRAKE_STEP = 20;

let changing: ReturnType<typeof setInterval> | undefined;

/** Leaves the player's rate as it is. */
export function holdTempo(): void {
  clearInterval(changing);
  changing = undefined;
}

export function resetTempo(): void {
  holdTempo();
  engine.rampFor = null;
  const { audioEl } = state;
  if (audioEl.playbackRate !== 1) audioEl.playbackRate = 1;
}

/** Brings the old song to the tempo at which it meets the next one, by this time of the song. */
export function startRamp({ rateOut }: MixPlan, until: number): void {
  holdTempo();
  const { audioEl } = state;
  engine.rampFor = state.currentTrackName;
  audioEl.preservesPitch = true;
  const { playbackRate: first, currentTime: from } = audioEl;
  const span = Math.max(1, until - from);
  const way = rateOut - first;
  const goOn = () => {
    const x = clamp((audioEl.currentTime - from) / span);
    audioEl.playbackRate = first + Math.sign(way) * Math.max(LEAST_STRETCH, Math.abs(way) * x);
    if (x === 1) holdTempo();
  };
  changing = setTimeout(() => {
    changing = setInterval(goOn, RAMP_STEP);
    goOn();
  }, untilBeat());
}

/**
 * In milliseconds. An element that begins to stretch its sound, or no longer does, leaves out a moment of it; under a kick
 * nobody hears that.
 */
function untilBeat(): number {
  const { audioEl, currentTrackName } = state;
  const { bpm, beatOffset = 0 } = analysisOf(currentTrackName ?? '') ?? {};
  const beat = bpm ? 60 / bpm : 0;
  return beat && 1000 * (beat - ((audioEl.currentTime - beatOffset) % beat));
}

/** The old song keeps its own tempo after all: another song follows than the one that it was to meet, or none. */
export function leaveRamp(): void {
  if (!engine.rampFor) return;
  engine.rampFor = null;
  startGlide(state.audioEl.playbackRate);
}

/**
 * Leads the new song from the mix's rate back to its own tempo. To get in step with the old song, it may just have run at
 * any other.
 */
export function startGlide(rate: number, step = 0.0015): void {
  holdTempo();
  const { audioEl } = state;
  const present = Math.min(Math.max(1, rate), Math.max(Math.min(1, rate), audioEl.playbackRate));
  // Getting in step may have been cut short, which bends the pitch while nobody hears it.
  audioEl.preservesPitch = true;
  if (audioEl.playbackRate !== present) audioEl.playbackRate = present;
  if (present === 1) return;
  changing = setInterval(() => {
    const left = 1 - audioEl.playbackRate;
    if (Math.abs(left) > step + LEAST_STRETCH) {
      audioEl.playbackRate += Math.sign(left) * step;
      return;
    }
    holdTempo();
    changing = setTimeout(() => {
      audioEl.playbackRate = 1;
    }, untilBeat());
  }, GLIDE_STEP);
}

export function brake({ audio, signal }: GhostPlayer, seconds: number): void {
  const { playbackRate: first } = audio;
  const startedAt = performance.now();
  const braking = setInterval(() => {
    const x = Math.min(1, (performance.now() - startedAt) / (seconds * 1000));
    audio.playbackRate = Math.max(SLOWEST, first * (1 - 0.93 * x ** 1.4));
    if (x === 1) clearInterval(braking);
  }, BRAKE_STEP);
  signal.addEventListener('abort', () => clearInterval(braking));
}
