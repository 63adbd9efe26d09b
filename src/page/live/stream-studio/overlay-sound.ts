/** Tells the overlays what the music sounds like, for as long as there are any. */
import { state } from '../../core/page';
import { readBeat } from '../../dj/beat/beat';

/** In milliseconds. The page's frames would stop with a minimized window. */
const PACE = 33;
const BANDS = 32;
/** Of the lowest band, and by how much the end of the highest lies above it. */
const LOWEST = 40;
const SPAN = 400;
const BASS_BINS = 5;
/** In milliseconds between two beats, where the beat detector can't help. */
const SHORTEST_BEAT = 170;

let timer: ReturnType<typeof setInterval> | undefined;
let bins = new Uint8Array();
/** Each band's first bin, and the one after its last. */
let edges: [number, number][] = [];
let binWidth = 0;
let wasSilent = false;
let knownBeat = 0;
let lastTime = performance.now();
const bass = { average: 0.2, variance: 0.01, last: 0, beatAt: 0 };

function readSpectrum(analyser: AnalyserNode): void {
  const width = (analyser.context.sampleRate || 48_000) / analyser.fftSize;
  if (bins.length !== analyser.frequencyBinCount || width !== binWidth) {
    bins = new Uint8Array(analyser.frequencyBinCount);
    binWidth = width;
    edges = Array.from({ length: BANDS }, (_, band) => {
      const first = Math.max(1, Math.floor((LOWEST * SPAN ** (band / BANDS)) / width));
      const end = Math.ceil((LOWEST * SPAN ** ((band + 1) / BANDS)) / width);
      return [first, Math.min(bins.length, Math.max(first + 1, end))];
    });
  }
  analyser.getByteFrequencyData(bins);
}

/** From 0 to 100; the quieter high bands are lifted. */
function bandLevel([first, end]: [number, number], band: number): number {
  let sum = 0;
  let most = 0;
  for (let bin = first; bin < end; bin++) {
    const value = bins[bin] ?? 0;
    sum += value;
    if (value > most) most = value;
  }
  if (end <= first) return 0;
  const level = ((sum / (end - first)) * 0.6 + most * 0.4) / 255;
  return Math.round(Math.min(1, level ** 1.35 * (1 + (0.9 * band) / BANDS)) * 100);
}

/** A beat where the bass leaps far above what it was of late: its strength from 0 to 1. */
function ownBeat(level: number, now: number): number {
  const rise = level - bass.average;
  const isBeat =
    rise > Math.max(0.06, 1.4 * Math.sqrt(bass.variance)) &&
    level > 0.25 &&
    level > bass.last &&
    now - bass.beatAt > SHORTEST_BEAT;
  if (!isBeat) return 0;
  bass.beatAt = now;
  return Math.min(1, 0.45 + 2.6 * rise);
}

function followBass(level: number, now: number): void {
  const seconds = Math.min(0.1, (now - lastTime) / 1000) || 0.033;
  lastTime = now;
  const pace = 0.04 * seconds * 60;
  const rise = level - bass.average;
  bass.average += rise * pace;
  bass.variance += (rise ** 2 - bass.variance) * pace;
  bass.last = level;
}

function audioTick(): void {
  const { pcAnalyser } = state;
  if (!pcAnalyser) return;
  readSpectrum(pcAnalyser);
  const isSilent = bins.every((bin) => bin === 0);
  // Once is enough. Left alone, overlays come to rest, and the preview plays its own song.
  if (isSilent && wasSilent) return;
  wasSilent = isSilent;
  const now = performance.now();
  const level = bins.subarray(1, 1 + BASS_BINS).reduce((sum, bin) => sum + bin, 0) / BASS_BINS / 255;
  const reading = readBeat(now);
  let beat = 0;
  if (!reading.ok) beat = ownBeat(level, now);
  else if (reading.beatId !== knownBeat) {
    knownBeat = reading.beatId;
    beat = reading.strength;
  }
  followBass(level, now);
  window.DesktopBridge?.overlayAudio({
    f: edges.map(bandLevel),
    b: Math.round((reading.ok ? reading.level : level) * 100),
    k: Math.round(beat * 100),
  });
}

export function sendSound(on: boolean): void {
  if (on) timer ??= setInterval(audioTick, PACE);
  else {
    clearInterval(timer);
    timer = undefined;
  }
}
