// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import type { BeatDetector } from '../../facades/dj';

const RATE = 48_000;
/** The sound's clock in seconds, and its bass at each moment. */
const sound = { currentTime: 0, sampleRate: RATE, at: (_time: number) => 0 };

/** Stands for all nodes of the browser's sound. */
class Node {
  constructor(readonly context: typeof sound) {}
  connect = (to: Node) => to;
  getFloatTimeDomainData(samples: Float32Array): void {
    const { currentTime, at } = this.context;
    for (let i = 0; i < samples.length; i++) samples[i] = at(currentTime - (samples.length - i) / RATE);
  }
}
for (const name of ['BiquadFilterNode', 'AnalyserNode']) vi.stubGlobal(name, Node);

import { provide, state } from '../../core/page';
import { startBeat } from './beat';

startBeat();
const detector = window.KavoronBeat as BeatDetector;

/** Looks at the given pace, in milliseconds, for so many seconds; answers when kicks were found. */
function kicksIn(seconds: number, pace: number): number[] {
  const start = sound.currentTime;
  const kicks: number[] = [];
  let { beatId } = detector.tick(start * 1000);
  for (let time = start; time < start + seconds; time += pace / 1000) {
    sound.currentTime = time;
    const reading = detector.tick(time * 1000);
    if (reading.beatId !== beatId) kicks.push(time - start);
    beatId = reading.beatId;
  }
  return kicks;
}

/** A bass drum every so many seconds, over a bass line that never rests. */
const drumEvery = (gap: number) => (time: number) => {
  const since = time % gap;
  return (0.05 + 0.5 * Math.exp(-14 * since)) * Math.sin(2 * Math.PI * 60 * time);
};

beforeEach(() => {
  // Each test's sound begins long after the one before.
  sound.currentTime = Math.ceil(sound.currentTime) + 100;
  sound.at = () => 0;
  detector.setSource();
});

it('has nothing to say before anything can be heard', () => {
  expect(detector.attach()).toBe(false);
  expect(detector.tick(1)).toEqual({ ok: false, level: 0, punch: 0, beat: false, beatId: 0, strength: 0 });
  provide(state, { pcAnalyser: new Node(sound) as unknown as AnalyserNode });
  expect(detector.attach()).toBe(true);
});

it.each([16.7, 33, 150])('finds each kick when it looks every %d ms', (pace) => {
  sound.at = drumEvery(0.5);
  const kicks = kicksIn(10, pace).filter((time) => time > 1);
  expect(kicks).toHaveLength(18);
  for (const time of kicks) expect(time % 0.5).toBeLessThan(0.05 + pace / 1000);
});

it('looks once for all who ask for the same frame, and forgets a kick with the next', () => {
  sound.at = drumEvery(0.5);
  kicksIn(2, 10);
  while (!detector.tick(sound.currentTime * 1000).beat) sound.currentTime += 0.01;
  const now = sound.currentTime * 1000;
  expect(detector.tick(now + 5)).toMatchObject({ ok: true, beat: true });
  expect(detector.tick(now + 9).beat).toBe(false);
});

it('finds no kick in silence', () => {
  expect(kicksIn(5, 20)).toEqual([]);
  expect(detector.tick(sound.currentTime * 1000)).toMatchObject({ ok: true, level: 0 });
});

it('listens to another source in place of the player, with kicks at least 110 ms apart', () => {
  const now = sound.currentTime * 1000;
  const levels = [0.1, 0.9, 0.1, 0.9, 0.1, 0.9];
  const steps = levels.map((level, i) => ({ level, at: now - 300 + i * 50, length: 0.05 }));
  const { beatId } = detector.tick(now - 400);
  detector.setSource(() => steps);
  const reading = detector.tick(now);
  expect(reading).toMatchObject({ ok: true, beat: true, beatId: beatId + 2 });
  expect(reading.strength).toBeGreaterThan(0.35);
  detector.setSource(() => null);
  expect(detector.tick(now + 20).ok).toBe(false);
});
