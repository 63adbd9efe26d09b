import { expect, it } from 'vitest';
import type { MixAnalysis } from '../../../facades/dj';
import { keyMatch, tempoRatio, trackMatch } from './track-match';
import { styleOf } from './track-style';

const track = (fields: Partial<MixAnalysis>) =>
  ({ bpm: 120, confidence: 1, key: '8A', keyConf: 1, energy: 0.5, style: 'pop', ...fields }) as MixAnalysis;

it.each([
  [128, 64, 1],
  [120, 150, 0.8],
  [90, 170, 180 / 170],
  [120, null, null],
])('relates %s to %s beats a minute', (first, next, ratio) => {
  expect(tempoRatio(track({ bpm: first }), track({ bpm: next }))).toBe(ratio);
});

it.each([
  ['8A', '8A', 1],
  ['8A', '8B', 0.85],
  ['12A', '1A', 0.85],
  ['8A', '9B', 0.5],
  ['8A', '10A', 0.45],
  ['8A', '10B', 0.15],
  ['8A', null, 0.55],
])('the keys %s and %s go together by %d', (first, next, fit) => {
  expect(keyMatch(track({ key: first }), track({ key: next }))).toBe(fit);
  expect(keyMatch(track({ key: first, keyConf: 0.24 }), track({ key: next }))).toBe(0.55);
});

it.each([
  [0.5, 0.6, 1],
  // In binary fractions the difference is a little more than 0.15.
  [0.6, 0.75, 1],
  [0.2, 0.7, 0.3],
  [0.8, 0.3, 0.1],
])('from energy %d to %d is worth %d', (first, next, worth) => {
  expect(trackMatch(track({ energy: first }), track({ energy: next }))?.energy).toBeCloseTo(worth, 9);
});

it('weighs tempo, key, energy and style', () => {
  const next = track({ bpm: 126, key: '9A', energy: 0.6, style: 'edm' });
  expect(trackMatch(track({}), next)).toEqual({
    tempo: 0.85,
    key: 0.85,
    energy: 1,
    style: 0.65,
    ratio: 120 / 126,
    dev: expect.closeTo(6 / 126, 8),
    score: 0.84,
  });
  expect(trackMatch(track({ confidence: 0.49 }), next)?.tempo).toBe(0.35);
  expect(trackMatch(track({}), null)).toBeNull();
});

it.each([
  ['DJ Ost - Hardstyle Nacht (Remix).mp3', 'hard'],
  ['Nena Nord - Chill House.ytstream~abc-rap-1', 'chill'],
  ['MC Tief - Rap Remix.mp3', 'hiphop'],
  ["Kreuz - Drum'n'Bass Abend.mp3", 'edm'],
  ['Trapeze - Wrapped.mp3', 'pop'],
])('takes the style of "%s" from its name', (name, style) => {
  expect(styleOf(track({}), name)).toBe(style);
});

it.each([
  [{ bpm: 150, kicks: 2.4, bass: 0.4 }, 'hard'],
  [{ bpm: 126, kicks: 2, bass: 0.3 }, 'edm'],
  [{ bpm: 126, kicks: 2, bass: 0.3, confidence: 0.5 }, 'pop'],
  [{ bpm: 140, kicks: 1.2, bass: 0.5 }, 'hiphop'],
  [{ bpm: 90, energy: 0.3 }, 'chill'],
  [{ bpm: null, energy: 0.3 }, 'pop'],
])('takes the style of a track without such words from its sound: %o', (fields, style) => {
  expect(styleOf(track(fields), 'Anna Ahorn - Weg.mp3')).toBe(style);
});
