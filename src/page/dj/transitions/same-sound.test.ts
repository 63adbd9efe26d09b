import { expect, it } from 'vitest';
import { samplesAhead } from './same-sound';

it('finds how far a louder copy is ahead, and nothing in silence or another sound', () => {
  const noise = (seed: number) => Float32Array.from({ length: 900 }, (_, i) => Math.sin(seed * (i + 1) ** 2));
  const song = noise(0.37);
  for (const distance of [0, 23, 60]) {
    const ahead = song.slice(distance).map((sample) => 0.4 * sample);
    expect(samplesAhead(ahead, song, 60)).toBe(distance);
  }
  expect(samplesAhead(noise(0.53), song, 60)).toBeUndefined();
  expect(samplesAhead(new Float32Array(900), new Float32Array(900), 60)).toBeUndefined();
});
