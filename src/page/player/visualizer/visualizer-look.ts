/** How the visualizer looks: its settings, which belong to the user's design, and the colours that follow from them. */
import { clamp } from '../../../shared/clamp';
import { state } from '../../core/page';
import { readSettings } from '../../core/storage';
import type { VisualizerSettings } from '../../facades/designs';

const DEFAULTS: Omit<VisualizerSettings, 'fs_mix_anim'> = {
  viz_color_mode: 'accent',
  viz_color: '#00D9FF',
  viz_intensity: 1,
  viz_beat_fx: true,
};

export interface Look {
  design: string;
  rainbow: boolean;
  /** Red, green and blue, 0 to 255. */
  base: readonly [number, number, number];
  intensity: number;
  beatEffects: boolean;
}

const SETTINGS_KEY = 'kavoron_fs_viz';
/** Reading storage and styles on every frame would make the picture stutter. */
const FRESH = 250;

/**
 * A live query: its `matches` is read again with each look, so a changed system setting counts
 * without a reload.
 */
const calm = matchMedia('(prefers-reduced-motion: reduce)');
let look: Look | undefined;
let readAt = 0;

/**
 * Three digits are doubled first, so "#0af" becomes 00aaff and then 0, 170, 255. Text in another
 * form, such as rgb(), gives the default colour.
 */
function readHex(text: string): Look['base'] {
  const [, digits = ''] = /^#?([\da-f]{3}|[\da-f]{6})$/i.exec(text.trim()) ?? [];
  const full = digits.length === 3 ? digits.replace(/./g, '$&$&') : digits;
  const [red, green, blue] = (full.match(/../g) ?? []).map((pair) => Number.parseInt(pair, 16));
  return red === undefined || green === undefined || blue === undefined ? [0, 217, 255] : [red, green, blue];
}

/**
 * A draft goes before the current design. A design without a colour mode is passed over as a
 * whole, and the stored settings count instead.
 */
function currentSettings(): typeof DEFAULTS {
  const studio = window.KavoronDesignStudio;
  const design = studio?.draft() ?? studio?.current();
  return design?.viz_color_mode ? { ...DEFAULTS, ...design } : readSettings(SETTINGS_KEY, DEFAULTS);
}

/**
 * An intensity of 0 or one that is no number becomes 1 before the limits apply, so 0 doesn't end
 * up as 0.3.
 */
function readLook(): Look {
  const { viz_color_mode: mode, viz_color, viz_intensity, viz_beat_fx } = currentSettings();
  const styles = getComputedStyle(document.documentElement);
  const accent = styles.getPropertyValue('--cyan');
  const colors = { cover: styles.getPropertyValue('--accent-dynamic') || accent, custom: viz_color };
  return {
    design: state.fsTheme,
    rainbow: mode === 'rainbow',
    base: readHex(mode === 'cover' || mode === 'custom' ? colors[mode] : accent),
    intensity: clamp(Number(viz_intensity) || 1, 0.3, 1.8),
    beatEffects: viz_beat_fx !== false && !calm.matches,
  };
}

/**
 * Gives the same object until it is 250 ms old, the theme changes or `forgetLook` drops it. `now`
 * has to come from one clock throughout, as it is compared with the time of the last reading.
 */
export function lookAt(now: number): Look {
  if (!look || now - readAt >= FRESH || look.design !== state.fsTheme) {
    look = readLook();
    readAt = now;
  }
  return look;
}

/**
 * Reads nothing itself; the next `lookAt` does, so several events in a row cost one reading.
 */
export function forgetLook(): void {
  look = undefined;
}

export type Paint = (index: number, of: number, opacity: number) => string;

/** Gives the colour of an element among others: a rainbow, or one colour from dark to light. */
export function paintOf({ rainbow, base: [red, green, blue] }: Look, hue: number): Paint {
  if (rainbow) {
    // The hues span 300 degrees, not 360, so the last element doesn't return to the first one's
    // colour. With a hue of 100, element 45 of 90 gets 250.
    return (index, of, opacity) =>
      `hsl(${(hue + (index / Math.max(1, of)) * 300) % 360} 90% 62% / ${opacity})`;
  }
  return (index, of, opacity) => {
    // Runs from 0.75 to 1.1: a channel of 217 starts at 162, and one of 255 would pass 255 at the
    // end, hence the limit below.
    const light = 0.75 + (0.35 * index) / Math.max(1, of);
    const channel = (value: number) => Math.min(255, Math.floor(value * light));
    return `rgb(${channel(red)} ${channel(green)} ${channel(blue)} / ${opacity})`;
  };
}
