import { Color, Vector3 } from 'three';
import { describe, expect, it } from 'vitest';
import { hop, placeCrowd } from './room-crowd';
import { beamCount } from './room-fixtures';
import { roomHitS } from './room-hit';
import { levelOf, tintOf } from './room-light';

const ROOM = { w: 8, d: 6, h: 3 };

describe('a beam', () => {
  it.each([
    ['straight down', [1, 3, 1], [0, -1, 0], 3, 'floor'],
    ['straight up', [0, 0.5, 0], [0, 1, 0], 2.5, 'ceil'],
    ['to the wall on the right', [1, 1, 0], [1, 0, 0], 3, 'x+'],
    ['to the wall on the left', [1, 1, 0], [-1, 0, 0], 5, 'x-'],
    ['to the back', [0, 1, 0], [0, 0, -1], 3, 'z-'],
    ['to the audience', [0, 1, 0], [0, 0, 1], 3, 'z+'],
    ['into the corner of floor and wall', [3, 1, 0], [Math.SQRT1_2, -Math.SQRT1_2, 0], Math.SQRT2, 'floor'],
    ['into the wall that it starts on', [4, 1, 0], [1, 0, 0], 0.05, 'x+'],
    ['nowhere', [0, 1, 0], [0, 0, 0], 99, null],
  ] as const)('ends where it meets the room first: %s', (_, [x, y, z], way, distance, surface) => {
    const [found, name] = roomHitS(x, y, z, new Vector3(...way), ROOM);
    expect(found).toBeCloseTo(distance);
    expect(name).toBe(surface);
  });

  it('blinks, and is dark when its fixture is off or all lights are', () => {
    const lit = { blackout: false, master: 0.5, time: 0 };
    const plain = { off: false, bright: 1 };
    const strobe = { dim: 0.8, strobe: 1 };
    const blink = 1000 / 22;
    expect([0.5, 1.5, 2.5].map((part) => levelOf(plain, strobe, { ...lit, time: part * blink }))).toEqual([
      0.4, 0, 0.4,
    ]);
    expect(levelOf(plain, { dim: 0.8, strobe: 0 }, { ...lit, time: 1.5 * blink })).toBe(0.4);
    expect(levelOf({ ...plain, off: true }, strobe, lit)).toBe(0);
    expect(levelOf(plain, strobe, { ...lit, blackout: true })).toBe(0);
  });

  it('colours the room less, the more of them there are', () => {
    expect(tintOf(new Color(1, 1, 1), 1).r).toBeCloseTo(1 / 3);
    expect(tintOf(new Color(1, 10, 0), 10).toArray()).toEqual([0.125, 1, 0]);
  });
});

it('draws as many beams as a fixture has, but not too many of one that is no row of lamps', () => {
  const beams = (['par', 'bar', 'mh', 'fog', 'laser'] as const).map((k) => beamCount({ k, count: 12 }));
  expect(beams).toEqual([8, 12, 12, 0, 0]);
});

describe('the crowd', () => {
  it('is as large as the room allows, always the same, and within the walls', () => {
    const sizes = [
      { w: 2.9, d: 3 },
      { w: 3, d: 3 },
      { w: 20, d: 20 },
    ].map((size) => placeCrowd({ ...size, h: 3 }).length);
    expect(sizes).toEqual([0, 4, 18]);
    const people = placeCrowd(ROOM);
    expect(people).toEqual(placeCrowd(ROOM));
    expect(people.every(({ x, depth }) => Math.abs(x) < ROOM.w / 2 && Math.abs(depth) < ROOM.d / 2)).toBe(
      true,
    );
  });

  it('hops on the beat while music plays', () => {
    const person = { phase: 0, amplitude: 0.08 };
    const music = { playing: true, level: 2, phase: 0 } as const;
    expect(hop(person, music)).toBeCloseTo(0.32);
    expect(hop(person, { ...music, phase: 0.5 })).toBeCloseTo(0.08);
    expect(hop(person, { ...music, playing: false })).toBe(0);
  });
});
