import { expect, it } from 'vitest';
import { analyzeSamples } from './analyze-samples';
import { SR } from './sound-frames';

/** A sound that is worked out moment by moment, in seconds. */
const sound = (seconds: number, at: (time: number) => number, rate = SR): Float32Array =>
  Float32Array.from({ length: seconds * rate }, (_, i) => at(i / rate));

/** A bass drum on every beat, stronger where a bar begins. */
function drum(bpm: number, start: number): (time: number) => number {
  return (time) => {
    if (time < start) return 0;
    const beats = ((time - start) * bpm) / 60;
    const since = ((beats % 1) * 60) / bpm;
    return (beats % 4 < 1 ? 0.8 : 0.5) * Math.exp(-12 * since) * Math.sin(2 * Math.PI * 55 * since);
  };
}

it.each([
  [60, 120],
  [85.5, 85.5],
  [100, 100],
  [126.4, 126.4],
  [168, 168],
  [174, 87],
  [190, 95],
])('hears a drum at %d beats a minute as %d, and where its bars begin', (played, counted) => {
  const analysis = analyzeSamples(sound(60, drum(played, 0.7)));
  expect(analysis?.bpm).toBeCloseTo(counted, 1);
  expect(analysis?.confidence).toBeGreaterThanOrEqual(0.5);
  expect(Math.abs((analysis?.beatOffset ?? 0) - 0.7)).toBeLessThan(0.02);
});

it('measures the same at another sample rate', () => {
  const [slow, fast] = [SR, 2 * SR].map((rate) => analyzeSamples(sound(30, drum(128, 0.7), rate), rate));
  expect(fast).toMatchObject({ bpm: slow?.bpm, introStart: slow?.introStart, duration: 30 });
  expect(fast?.beatOffset).toBeCloseTo(slow?.beatOffset ?? 0, 2);
  expect(fast?.loudness).toBeCloseTo(slow?.loudness ?? 0, 0);
});

it('finds the first sound, the full energy, the dying away and the last sound', () => {
  const level = (time: number) => {
    if (time < 4 || time > 80) return 0;
    if (time < 20) return 0.1;
    return time < 70 ? 0.5 : 0.5 * Math.exp(70 - time);
  };
  const analysis = analyzeSamples(sound(90, (time) => level(time) * Math.sin(2 * Math.PI * 300 * time)));
  expect(analysis?.introStart).toBeCloseTo(4, 1);
  // The mean of the last 1.5 seconds is high when these are over.
  expect(analysis?.dropStart).toBeCloseTo(19.5, 0);
  expect(analysis?.outroStart).toBeCloseTo(71.3, 0);
  expect(analysis?.end).toBeCloseTo(74.6, 1);
  expect(analysis?.duration).toBe(90);
  // 16 quiet seconds and 52 loud ones; the rest is too quiet to count.
  expect(analysis?.loudness).toBeCloseTo(10 * Math.log10((16 * 0.1 ** 2 + 50.5 * 0.5 ** 2) / 2 / 68.3), 1);
});

/** Chords that lead home, by the steps from the keynote. */
const HOME = {
  major: [
    [0, 4, 7],
    [5, 9, 12],
    [7, 11, 14],
    [0, 4, 7],
  ],
  minor: [
    [0, 3, 7],
    [5, 8, 12],
    [7, 10, 14],
    [0, 3, 7],
  ],
};

it.each([
  ['C major', 60, HOME.major, '8B'],
  ['A minor', 57, HOME.minor, '8A'],
  ['F sharp major', 66, HOME.major, '2B'],
  ['E flat minor', 63, HOME.minor, '2A'],
])('hears that a song is in %s', (_, keynote, chords, key) => {
  const tone = (steps: number, time: number) =>
    Math.sin(2 * Math.PI * 440 * 2 ** ((keynote + steps - 69) / 12) * time);
  const chordAt = (time: number) => chords[Math.floor(time / 2) % chords.length] ?? [];
  const samples = sound(40, (time) => chordAt(time).reduce((sum, steps) => sum + 0.2 * tone(steps, time), 0));
  expect(analyzeSamples(samples)).toMatchObject({ key });
  expect(analyzeSamples(samples)?.keyConf).toBeGreaterThan(0.5);
});

it('knows nothing of less than eight seconds, and no tempo or key of silence', () => {
  expect(analyzeSamples(sound(7.9, drum(120, 0)))).toBeNull();
  expect(analyzeSamples(new Float32Array(20 * SR))).toMatchObject({
    bpm: null,
    confidence: 0,
    beatOffset: 0,
    key: null,
    keyConf: 0,
    loudness: -180,
    introStart: 19.99,
    dropStart: 19.99,
    end: 19.99,
  });
});

it('is not sure of beats where nothing strikes', () => {
  let seed = 1;
  const noise = () => {
    seed = (seed * 16_807) % 2_147_483_647;
    return (0.2 * seed) / 2_147_483_647 - 0.1;
  };
  expect(analyzeSamples(sound(40, noise))?.confidence).toBeLessThan(0.5);
});
