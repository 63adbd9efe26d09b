import { expect, it } from 'vitest';
import type { WallpaperSettings } from '../../facades/designs';
import { WallMotion } from './wall-motion';

const STILL = {
  hue: 0,
  hueDur: 20,
  hueBassStr: 100,
  blurStr: 10,
  bounceStr: 100,
  shakeStr: 80,
  hilightStr: 50,
  wobbleStr: 10,
  wobbleSpeed: 100,
  glitchFreq: 0,
  glitchBass: 200,
} as WallpaperSettings;
const WINDOW = { width: 1280, height: 820 };
const kick = { ok: true, level: 1, punch: 0, beat: true, beatId: 1, strength: 1 };
const still = { ...kick, beatId: 0, level: 0 };

it.each([
  ['without effects', {}, kick, 'brightness(1.000)', 'scale(1.0400)'],
  ['with a fixed hue', { hue: 90 }, kick, 'hue-rotate(90.0deg) brightness(1.000)', 'scale(1.0400)'],
  [
    'with a turning hue',
    { hueRotate: true },
    still,
    'hue-rotate(90.0deg) brightness(1.000)',
    'scale(1.0400)',
  ],
  [
    'with light and blur',
    { hilight: true, blurBeat: true },
    kick,
    'brightness(1.410) blur(3.9px)',
    'scale(1.0400)',
  ],
  ['with a bounce', { bounce: true }, kick, 'brightness(1.000)', 'scale(1.0974)'],
  [
    'without a sound',
    { hilight: true, bounce: true },
    { ...kick, ok: false },
    'brightness(1.000)',
    'scale(1.0400)',
  ],
])('moves the picture %s', (_, effects, heard, filter, scale) => {
  const motion = new WallMotion(WINDOW);
  const first = 5000 - 1000 / 60;
  motion.step(STILL, 25, first, still);
  const frame = motion.step({ ...STILL, ...effects }, 25, 5000, heard);
  expect(frame.filter).toBe(filter);
  expect(frame.transform).toContain(scale);
});

it('fades equally fast at every frame rate', () => {
  const after = (rate: number) => {
    const motion = new WallMotion(WINDOW);
    const settings = { ...STILL, hilight: true };
    motion.step(settings, 25, 1000, still);
    motion.step(settings, 25, 1000.001, kick);
    let frame = '';
    for (let step = 1; step <= rate / 5; step++) {
      frame = motion.step(settings, 25, 1000 + (1000 * step) / rate, kick).filter;
    }
    return Number(/[\d.]+/.exec(frame)?.[0]);
  };
  expect(after(30)).toBeCloseTo(after(120), 2);
});

it('never brightens beyond the picture itself, and glitches with a kick when it is set so', () => {
  const motion = new WallMotion(WINDOW);
  expect(motion.step(STILL, 0, 1000, kick).dim).toBe(0);
  expect(motion.step(STILL, 80, 9000, kick).dim).toBeCloseTo(0.8, 1);
  const glitching = { ...STILL, glitch: true };
  expect(motion.step(glitching, 0, 9016, { ...kick, beatId: 2 }).isGlitching).toBe(true);
  expect(motion.step(glitching, 0, 9316, { ...kick, beatId: 2 }).isGlitching).toBe(false);
});

it('covers the window however far it swings and shakes', () => {
  const size = { width: 2560, height: 1080 };
  const motion = new WallMotion(size);
  const wild = { ...STILL, wobble: true, wobbleStr: 45, wobbleSpeed: 200, shake: true, shakeStr: 200 };
  for (let now = 1000, beatId = 1; now < 9000; now += 16, beatId++) {
    const { transform } = motion.step(wild, 0, now, { ...kick, punch: 1, beatId });
    const [x = 0, y = 0, , degrees = 0, scale = 0] = (transform.match(/-?[\d.]+(?=px|deg|\)|,)/g) ?? []).map(
      Number,
    );
    const [cos, sin] = [Math.cos((degrees * Math.PI) / 180), Math.sin((degrees * Math.PI) / 180)];
    for (const [right, down] of [
      [1, 1],
      [1, -1],
      [-1, 1],
      [-1, -1],
    ] as const) {
      const [left, top] = [(right * size.width) / 2 - x, (down * size.height) / 2 - y];
      // Where the window's corner lies in the picture, from its middle to its edge.
      expect(Math.abs(cos * left + sin * top) / (size.width / 2)).toBeLessThanOrEqual(scale);
      expect(Math.abs(cos * top - sin * left) / (size.height / 2)).toBeLessThanOrEqual(scale);
    }
  }
});

it('shows the picture in its own colours again once the bass no longer turns them', () => {
  const motion = new WallMotion(WINDOW);
  const filterWith = (hueBass: boolean, now: number) =>
    motion.step({ ...STILL, hueBass }, 0, now, kick).filter;
  expect(filterWith(true, 1000)).toContain('hue-rotate');
  expect(filterWith(false, 1016)).not.toContain('hue-rotate');
});
