/** Colours of light: red, green and blue from 0 to 1. */
import { clamp } from '../../../shared/clamp';
import type { LightColor } from '../../facades/lights';
import { mix, wrap } from './show-math';

export const WHITE: LightColor = [1, 1, 1];

export const isColorText = (text: string): boolean => /^#[\da-f]{6}$/i.test(text);

export function colorOf(text: string): LightColor {
  const value = Number.parseInt(text.slice(1), 16);
  return [(value >> 16) / 255, ((value >> 8) & 255) / 255, (value & 255) / 255];
}

export const mixColors = (from: LightColor, to: LightColor, share: number): LightColor =>
  share <= 0 ? from : [mix(from[0], to[0], share), mix(from[1], to[1], share), mix(from[2], to[2], share)];

export const scaled = ([r, g, b]: LightColor, factor: number): LightColor => [
  r * factor,
  g * factor,
  b * factor,
];

/** The full colour of a hue; 0 is red, a third green, two thirds blue. */
export function colorOfHue(hue: number): LightColor {
  const channel = (offset: number) => {
    const distance = Math.abs(wrap(6 * hue + offset, 6) - 3);
    return clamp(distance - 1);
  };
  return [channel(0), channel(4), channel(2)];
}

/** A palette's colour by any number, as beats and bars count on and on. */
export const colorAt = (palette: readonly LightColor[], index: number): LightColor =>
  palette[wrap(Math.floor(index), palette.length)] ?? WHITE;
