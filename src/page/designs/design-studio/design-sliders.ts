/** What the design studio's sliders reach, and how they tell their values. */
import type { NumberField } from '../design-record/theme-draft';
import type { SliderField } from './design-studio-controls';

/**
 * Rounded because steps of 0.05 leave remainders: 0.55 * 100 is 55.00000000000001 and shows as "55
 * %".
 */
const percent = (value: number) => `${Math.round(value * 100)} %`;
const pixels = (value: number) => `${value} px`;

/**
 * The limits bind the control and not the design: `numberOf` lets a player_blur of 200 through,
 * which reads "200 px" with the slider at 150.
 */
export const SLIDERS: Readonly<Record<NumberField, SliderField>> = {
  viz_intensity: { title: 'Stärke', min: 0.4, max: 1.6, step: 0.05, show: percent },
  player_blur: { title: 'Hintergrund-Unschärfe', min: 0, max: 150, step: 5, show: pixels },
  art_corner_radius: { title: 'Cover-Ecken', min: 0, max: 40, step: 1, show: pixels },
  lyrics_scale: { title: 'Songtext-Größe', min: 0.7, max: 1.8, step: 0.05, show: percent },
};

export const isNumberField = (field: string): field is NumberField => Object.hasOwn(SLIDERS, field);
