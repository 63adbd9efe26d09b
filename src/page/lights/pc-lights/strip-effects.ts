/** What the strip of light can show while music plays. Places on it go from 0 at one end to 1 at the other. */
import { clamp } from '../../../shared/clamp';
import type { LightColor, MusicState } from '../../facades/lights';
import { colorAt, colorOfHue, mixColors } from '../light-core/light-colors';
import { wrap } from '../light-core/show-math';

export interface Moment {
  music: MusicState;
  palette: readonly LightColor[];
  /** What the light show's heads show, from left to right; empty while there is no show. */
  heads: readonly LightColor[];
  /** How much the bass does, and its last hit as it fades. */
  bass: number;
  kick: number;
  /** Counted in beats, with the share of the one that sounds. */
  beats: number;
  bar: number;
  /** The palette's colour of the bar. */
  barColor: LightColor;
  /** How bright the bass makes the strip. */
  light: number;
}

export type Shown = readonly [color: LightColor, light: number];

interface Effect {
  key: string;
  /** In German. */
  name: string;
  at(place: number, moment: Moment): Shown;
}

const RED: LightColor = [1, 0.1, 0.05];

/** The colour between two entries of a list. */
function between(colors: readonly LightColor[], at: number): LightColor {
  const index = Math.floor(at);
  return mixColors(colorAt(colors, index), colorAt(colors, index + 1), at - index);
}

/** A colour of the palette, whose end passes into its beginning. */
export const aroundPalette = (palette: readonly LightColor[], turns: number): LightColor =>
  between(palette, wrap(turns, 1) * palette.length);

const pulse: Effect = { key: 'pulse', name: 'Bass-Puls', at: (_, { barColor, light }) => [barColor, light] };

export const EFFECTS: readonly Effect[] = [
  pulse,
  {
    key: 'kick',
    name: 'Farbwechsel pro Schlag',
    at: (_, { music, palette, kick, bass }) => [
      colorAt(palette, music.kickNo),
      0.08 + 0.92 * kick ** 0.7 * Math.max(0.3, bass),
    ],
  },
  {
    key: 'wave',
    name: 'Farbwelle',
    at: (place, { palette, beats, light }) => [aroundPalette(palette, 0.6 * place + beats / 8), light],
  },
  {
    key: 'rainbow',
    name: 'Regenbogen',
    at: (place, { beats, light }) => [colorOfHue(0.7 * place + beats / 16), light],
  },
  {
    key: 'meter',
    name: 'Bass-Pegel',
    at(place, { music, palette, kick, bar }) {
      const fromMiddle = 2 * Math.abs(place - 0.5);
      const reach = clamp(1.5 * music.kickRaw + 0.35 * kick);
      const color = fromMiddle > 0.7 ? RED : aroundPalette(palette, bar / palette.length + 0.3 * fromMiddle);
      return [color, fromMiddle <= reach + 0.02 ? 1 : 0.03];
    },
  },
  {
    key: 'chase',
    name: 'Lauflicht',
    at(place, { barColor, beats, kick, bass }) {
      // There in two beats, and back in two.
      const way = (beats / 2) % 2;
      const head = way <= 1 ? way : 2 - way;
      return [barColor, Math.max(0.06 + 0.3 * kick * bass, Math.exp(-9 * Math.abs(place - head)))];
    },
  },
  {
    key: 'show',
    name: 'Wie die Lichtshow',
    at: (place, moment) =>
      moment.heads.length > 0
        ? [between(moment.heads, place * (moment.heads.length - 1)), 1]
        : pulse.at(place, moment),
  },
];

export const effectOf = (key: string): Effect => EFFECTS.find((effect) => effect.key === key) ?? pulse;
