/** Finds the kicks in whatever plays, for everything that moves with them. */
import { clamp } from '../../../shared/clamp';
import { state } from '../../core/page';
import type { BeatReading, BeatSource } from '../../facades/dj';
import { KickFinder } from './kick-finder';

/** The bass is judged in steps of so many samples, each by a window of twice the length. */
const STEP = 512;
const WINDOW = 1024;
/** What the analyser remembers: enough to miss nothing at six frames a second. */
const MEMORY = 8192;
/** In milliseconds: all who ask for the same frame share one look. */
const SHORTEST_PAUSE = 8;

const reading: BeatReading = { ok: false, level: 0, punch: 0, beat: false, beatId: 0, strength: 0 };

const detector = {
  finder: new KickFinder(),
  source: null as BeatSource | null,
  /** The player's analyser, and one behind it that hears only the bass. */
  tapped: null as AnalyserNode | null,
  bass: null as AnalyserNode | null,
  samples: new Float32Array(MEMORY),
  /** When it last looked, in milliseconds of the page's clock, and how far it heard, in seconds of the sound's. */
  lookedAt: undefined as number | undefined,
  heardUntil: undefined as number | undefined,
};

function attach(): boolean {
  const { pcAnalyser } = state;
  if (!pcAnalyser) return false;
  if (detector.bass && detector.tapped === pcAnalyser) return true;
  detector.tapped = pcAnalyser;
  detector.bass = null;
  detector.heardUntil = undefined;
  try {
    const { context } = pcAnalyser;
    const highpass = new BiquadFilterNode(context, { type: 'highpass', frequency: 30, Q: 0.7 });
    const lowpass = new BiquadFilterNode(context, { type: 'lowpass', frequency: 150, Q: 0.7 });
    const bass = new AnalyserNode(context, { fftSize: MEMORY, smoothingTimeConstant: 0 });
    pcAnalyser.connect(highpass).connect(lowpass).connect(bass);
    detector.bass = bass;
    return true;
  } catch {
    return false;
  }
}

/** The loudness of a window that ends so many samples before the newest: from 0 for -60 dB to 1 for full scale. */
function levelBefore(samplesAgo: number): number {
  const { samples } = detector;
  const end = MEMORY - samplesAgo;
  let power = 0;
  for (let i = end - WINDOW; i < end; i++) {
    const sample = samples[i] ?? 0;
    // Much faster here than as a power.
    power += sample * sample;
  }
  const level = Math.sqrt(power / WINDOW);
  return level > 0.00001 ? clamp((20 * Math.log10(level) + 60) / 60) : 0;
}

/** Follows all that has sounded since the last look, as far back as the analyser remembers. */
function listen(bass: AnalyserNode, now: number): void {
  const { finder, samples, heardUntil } = detector;
  const { currentTime, sampleRate } = bass.context;
  bass.getFloatTimeDomainData(samples);
  const fresh = heardUntil === undefined ? STEP : Math.round((currentTime - heardUntil) * sampleRate);
  detector.heardUntil = currentTime;
  const steps = Math.max(1, Math.floor(Math.min(fresh, MEMORY - WINDOW) / STEP));
  const length = STEP / sampleRate;
  for (let ago = steps - 1; ago >= 0; ago--) {
    finder.follow(reading, levelBefore(ago * STEP), now - ago * length * 1000, length);
  }
}

/** The reading, brought up to date; `now` as of `performance.now()`. */
export function readBeat(now = performance.now()): BeatReading {
  const { source, lookedAt } = detector;
  if (reading.ok && lookedAt !== undefined && now - lookedAt < SHORTEST_PAUSE) return reading;
  reading.beat = false;
  const steps = source?.(now);
  reading.ok = source ? Boolean(steps) : attach();
  if (!reading.ok) return reading;
  detector.lookedAt = now;
  for (const { level, at, length } of steps ?? []) detector.finder.follow(reading, level, at, length);
  if (!source && detector.bass) listen(detector.bass, now);
  return reading;
}

function setSource(source: BeatSource | null = null): void {
  detector.source = source;
  detector.finder = new KickFinder();
}

export function startBeat(): void {
  window.KavoronBeat = { tick: readBeat, attach, state: detector, setSource };
}
