// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { state } from '../../core/page';
import '../sound/audio-chain';
import { followBeat } from './beat-pulse';

const FRAME = 1000 / 60;
let clock = 1000;

/** Plays ten seconds of bass with this many decibels; gives when beats were noticed, without the first two seconds. */
function beatsIn(decibelsAt: (time: number) => number): number[] {
  const start = clock;
  state.pcAnalyser = {
    getFloatFrequencyData: (data: Float32Array) => void data.fill(decibelsAt(clock - start)),
  } as unknown as AnalyserNode;
  const beats: number[] = [];
  for (; clock < start + 10_000; clock += FRAME) {
    if (followBeat(1, clock, 1).struck > 0) beats.push(clock - start);
  }
  return beats.filter((time) => time > 2000);
}

it('notices each kick of music that is loud all the time, as it strikes', () => {
  const beats = beatsIn((time) => -20 - 10 * ((time % 500) / 500) + 1.5 * Math.sin(time / 40));
  expect(beats).toHaveLength(16);
  for (const time of beats) expect(time % 500).toBeLessThan(60);
});

it('notices no beat in a tone that lasts', () => {
  expect(beatsIn((time) => -25 + Math.sin(time / 300))).toEqual([]);
});
