/** The programs that paint the row of lamps, from the first on the left to the last on the right. */
import { clamp } from '../../../../shared/clamp';
import type { LightColor } from '../../../facades/lights';
import { colorAt, colorOfHue, WHITE } from '../light-colors';
import { chance, wrap } from '../show-math';
import { pulsesOf, type ShowMoment } from './show-moment';

/** One lamp of the row; `x` goes from 0 on the left to 1 on the right. */
export interface Pixel {
  index: number;
  count: number;
  x: number;
}

export const pixelOf = (index: number, count: number): Pixel => ({
  index,
  count,
  x: count > 1 ? index / (count - 1) : 0.5,
});

export type Look = readonly [color: LightColor, dim: number];
type Program = (pixel: Pixel, moment: ShowMoment) => Look;

const TURN = 2 * Math.PI;

/** Light that falls steeply after a kick, so that it is really dark until the next. */
export const hit = (kick: number): number => clamp(kick) ** 1.5;

/** From 0 in the middle to 1 at either end. */
const fromMiddle = ({ x }: Pixel) => Math.abs(x - 0.5) * 2;
const isOdd = (number: number) => wrap(number, 2) === 1;
const DIM = 0.03;
const RED: LightColor = [1, 0.1, 0.05];

const PROGRAMS: Readonly<Record<string, Program>> = {
  breathe: ({ x }, { palette, bar, now, music }) => [
    colorAt(palette, bar / 2),
    0.3 + 0.2 * Math.sin(0.9 * now + 2 * x) + 0.25 * music.bass,
  ],
  duo: ({ index }, { palette, bar, music }) => [
    colorAt(palette, Math.floor(bar / 4) + (index % 2)),
    0.4 + 0.3 * music.bass,
  ],
  wave: ({ x }, { palette, place, decay, music: { level } }) => {
    const at = wrap(place / (level > 0 ? 8 : 16) + x, 1);
    const crest = (0.5 + 0.5 * Math.sin(2 * TURN * at)) ** 2;
    return [
      colorAt(palette, at * palette.length),
      (level > 0 ? 0.45 : 0.3) + 0.4 * crest + 0.15 * decay * level,
    ];
  },
  pulse: (_, { palette, bar, decay }) => [colorAt(palette, bar), 0.4 + 0.6 * decay],
  chase: ({ index, count }, { palette, bar, beat }) => [
    colorAt(palette, bar / 2),
    index === wrap(beat, count) ? 1 : 0.12,
  ],
  chase2: ({ index, count }, moment) => {
    const { palette, bar, place } = moment;
    const at = wrap(Math.floor(pulsesOf(moment, 2) * place), count);
    return [colorAt(palette, bar + (index % 2)), index === at || index === count - 1 - at ? 1 : 0.08];
  },
  alt: ({ index }, { palette, bar, beat, decay }) =>
    isOdd(index + beat) ? [colorAt(palette, bar + 1), 0.25] : [colorAt(palette, bar), 0.85 + 0.15 * decay],
  altflash: ({ index }, { palette, bar, beat, phase }) => [
    phase < 0.25 && wrap(beat, 4) === 0 ? WHITE : colorAt(palette, bar + (index % 2)),
    isOdd(index + beat) ? 0.2 : 1,
  ],
  split: ({ x }, { palette, bar, decay }) => [colorAt(palette, bar + (x < 0.5 ? 0 : 1)), 0.5 + 0.5 * decay],
  random: ({ index }, { palette, beat, seed }) => [
    colorAt(palette, chance(seed, 13 * beat + index) * palette.length),
    chance(seed, 7 * beat + 3 * index) > 0.45 ? 1 : 0.1,
  ],
  kick: (_, { palette, kick, music }) => [colorAt(palette, music.kickNo), 0.05 + 0.95 * kick ** 0.7],
  bassmeter: (pixel, { palette, bar, kick, music }) => {
    const distance = fromMiddle(pixel);
    const reach = clamp(1.5 * music.kickRaw + 0.35 * kick);
    return [
      distance > 0.66 ? RED : colorAt(palette, bar + (distance > 0.33 ? 1 : 0)),
      distance <= reach + 0.02 ? 1 : 0.04,
    ];
  },
  kickchase: ({ index, count }, { palette, kick, music: { kickNo } }) => {
    const at = kickNo % count;
    const isLast = index === (at + count - 1) % count;
    return [colorAt(palette, kickNo / count), index === at ? 1 : isLast ? 0.3 * (1 - kick) + 0.1 : 0.05];
  },
  rainbow: ({ x }, { place, decay, music: { level } }) => [
    colorOfHue(place / 16 + 0.8 * x),
    (level > 0 ? 0.6 : 0.4) + 0.3 * decay * level,
  ],
  build: ({ x }, { palette, bar, place }) => [
    colorAt(palette, bar),
    x <= wrap(place, 4) / 4 + 0.02 ? 1 : 0.06,
  ],
  center: (pixel, { palette, bar, phase }) => {
    const distance = fromMiddle(pixel);
    const age = wrap(phase - 0.5 * distance, 1);
    return [colorAt(palette, bar + (distance > 0.5 ? 1 : 0)), 0.12 + 0.88 * (1 - age) ** 2.2];
  },
  sparkle: ({ index }, { palette, bar, beat, place, seed }) => {
    if (chance(seed, 3 * Math.floor(4 * place) + 5 * index) <= 0.66)
      return [colorAt(palette, bar + index), 0.05];
    return [chance(seed, index + beat) > 0.5 ? WHITE : colorAt(palette, bar + index), 1];
  },
  pingpong: ({ x, count }, { palette, kick, music: { kickNo } }) => {
    const isMeant = count === 1 || x < 0.5 === (kickNo % 2 === 0);
    return [colorAt(palette, kickNo / 2), isMeant ? hit(kick) : DIM];
  },
  outin: ({ index, count }, { palette, kick, music: { kickNo } }) => {
    const rings = Math.ceil(count / 2);
    const ring = Math.min(index, count - 1 - index);
    return [colorAt(palette, kickNo / rings), ring === kickNo % rings ? hit(kick) : DIM];
  },
  stack: ({ index, count }, { palette, kick, music: { kickNo } }) => {
    const newest = kickNo % count;
    const dim = index > newest ? DIM : hit(kick) * (index === newest ? 1 : 0.7);
    return [colorAt(palette, kickNo / count), dim];
  },
  blackhit: (_, { palette, kick, music: { kickNo } }) => [
    kickNo % 4 === 0 ? WHITE : colorAt(palette, kickNo),
    hit(kick),
  ],
};

/** These follow the kicks by themselves. */
export const FOLLOWS_KICKS: ReadonlySet<string> = new Set(
  'kick bassmeter kickchase pingpong outin stack blackhit'.split(' '),
);

export const lookOf = (program: string, pixel: Pixel, moment: ShowMoment): Look =>
  (Object.hasOwn(PROGRAMS, program) && PROGRAMS[program]?.(pixel, moment)) || [
    colorAt(moment.palette, moment.bar),
    0,
  ];
