/** Notices the beats of the music, and lets what they set off fade, equally fast at every frame rate. */
import { clamp } from '../../../shared/clamp';
import { state } from '../../core/page';
import { createMeter } from '../fullscreen-frames/level-meter';

export interface Beat {
  /** The bass from 0 to 1, compared with the last seconds. */
  level: number;
  /** How hard a beat is that came with this frame; 0 when none did. */
  struck: number;
}

/** Milliseconds between two beats at the least. */
const SHORTEST_GAP = 170;
/** The bins in which a bass drum lies. */
const KICK_BINS = [1, 2] as const;
const LEAST_RISE = 0.03;

const meter = createMeter();
const decibels = new Float32Array(KICK_BINS.length + 1);
let trough = 1;
let usualRise = 0;
let lastBeatAt = 0;
let lastBeatId = 0;

/** Strengths from 0 to 1 that each beat raises, and the direction in which it pushes. */
export const pulse = { kick: 0, flash: 0, glow: 0, angle: 0 };

/**
 * Finds a beat as a rise from the lowest level of the last moments, much steeper than the music's rises usually are.
 * Decibels, unlike the spectrum's bytes, have no top where loud music would stick.
 */
function listen(now: number, frames: number): Beat {
  state.pcAnalyser?.getFloatFrequencyData(decibels);
  const levels = KICK_BINS.map((bin) => clamp(1 + (decibels[bin] ?? 0) / 100));
  const loudness = levels.reduce((sum, value) => sum + value, 0) / levels.length;
  const level = meter(loudness, frames);
  const rise = Math.max(0, loudness - trough);
  const threshold = Math.max(LEAST_RISE, 2.5 * usualRise);
  trough = Math.min(loudness, trough + (loudness - trough) * (1 - 0.85 ** frames));
  usualRise += (rise - usualRise) * 0.03 * frames;
  if (rise < threshold || loudness < 0.25 || now - lastBeatAt < SHORTEST_GAP) return { level, struck: 0 };
  lastBeatAt = now;
  return { level, struck: Math.min(1, rise / (2.2 * threshold) + 0.35) };
}

function detect(bass: number, now: number, frames: number): Beat {
  const reading = window.KavoronBeat?.tick(now);
  if (!reading?.ok) return state.pcAnalyser ? listen(now, frames) : { level: bass, struck: 0 };
  const { level, punch, beatId, strength } = reading;
  const struck = beatId === lastBeatId ? 0 : strength;
  lastBeatId = beatId;
  // Every push of the bass moves the picture, not only the kicks.
  pulse.kick = Math.max(pulse.kick, 0.55 * punch);
  return { level, struck };
}

/** `frames` is the time since the last call, in sixtieths of a second. */
export function followBeat(bass: number, now: number, frames: number): Beat {
  const beat = detect(bass, now, frames);
  if (beat.struck > 0) {
    pulse.kick = Math.max(pulse.kick, beat.struck);
    pulse.flash = Math.max(pulse.flash, beat.struck);
    pulse.angle = Math.random() * 2 * Math.PI;
    pulse.glow = 1;
  }
  pulse.kick *= 0.86 ** frames;
  pulse.flash *= 0.8 ** frames;
  pulse.glow *= 0.9 ** frames;
  return beat;
}
