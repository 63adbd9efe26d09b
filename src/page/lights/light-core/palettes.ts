/** Which colours the show paints with. */
import type { LightColor, LightScene } from '../../facades/lights';
import { colorOf, isColorText, WHITE } from './light-colors';
import type { LightRig } from './rig';

export const PALETTES: Readonly<Record<string, readonly string[]>> = {
  party: ['#ff0033', '#0044ff', '#ff00cc', '#00e5ff', '#ffcc00'],
  club: ['#0033ff', '#ffffff', '#00d0ff', '#ff0022'],
  chill: ['#7a2cff', '#00b3a4', '#ff7a1a', '#ff3d9a'],
  warm: ['#ff8a00', '#ff2200', '#ffd000', '#ff5a36'],
  cool: ['#0066ff', '#00e0ff', '#8a5cff', '#e8f4ff'],
  rgb: ['#ff0000', '#00ff00', '#0000ff'],
  white: ['#ffffff', '#ffe2b8', '#dfeaff'],
};
export const PALETTE_NAMES: Readonly<Record<string, string>> = {
  party: 'Party',
  club: 'Club',
  chill: 'Ruhig',
  warm: 'Warm',
  cool: 'Kühl',
  rgb: 'Rot / Grün / Blau',
  white: 'Weiß',
};

const scene = (
  n: string,
  fx: LightScene['fx'],
  pal: readonly string[],
  drop?: readonly string[],
): LightScene => ({ n, pal, rgb: pal.map(colorOf), fx, ...(drop && { drop }) });

/** What suits a genre. */
export const SCENES: Readonly<Record<string, LightScene>> = {
  hardstyle: scene(
    'Hardstyle',
    2,
    ['#ff0022', '#ffffff', '#ff5a00', '#b3002d'],
    ['kick', 'kickchase', 'blackhit', 'pingpong', 'altflash', 'stack', 'outin'],
  ),
  techno: scene(
    'Techno',
    2,
    ['#ffffff', '#0044ff', '#00e5ff', '#7c3cff'],
    ['sparkle', 'altflash', 'chase2', 'random', 'blackhit', 'pingpong'],
  ),
  house: scene(
    'House',
    1,
    ['#ff8a00', '#ff2d95', '#ffd000', '#8a2cff'],
    ['wave', 'center', 'split', 'pulse', 'outin', 'chase2'],
  ),
  dnb: scene(
    'Drum & Bass',
    2,
    ['#00ff6a', '#00e5ff', '#8a2cff', '#ffffff'],
    ['kickchase', 'random', 'sparkle', 'chase2', 'pingpong', 'stack'],
  ),
  party: scene('Party', 2, ['#ff0033', '#00e05a', '#0044ff', '#ffd000', '#ff2d95']),
  chill: scene(
    'Chill',
    0,
    ['#3a6bff', '#8a2cff', '#00b4d8', '#ff7aa8'],
    ['breathe', 'wave', 'duo', 'rainbow'],
  ),
};

const entryOf = <Entry>(table: Readonly<Record<string, Entry>>, name: string): Entry | null =>
  Object.hasOwn(table, name) ? (table[name] ?? null) : null;

/** The scene that the user chose, or the one of the music's genre. */
export function activeScene({ settings, music }: LightRig): LightScene | null {
  const wanted = settings.scene || 'auto';
  return entryOf(SCENES, wanted === 'auto' ? music.genre : wanted);
}

const colorsOf = (texts: readonly string[]) => texts.filter(isColorText).map(colorOf);
const named = new Map(Object.entries(PALETTES).map(([name, texts]) => [name, colorsOf(texts)]));

/** The colours in force, two at least. */
export function paletteOf(rig: LightRig): readonly LightColor[] {
  const { sceneColors, artColors, palette, custom } = rig.settings;
  const colors = sceneColors !== false && activeScene(rig)?.rgb;
  if (colors) return colors;
  if (artColors && rig.coverColors) return rig.coverColors;
  const own = palette === 'custom' ? colorsOf(custom) : [];
  if (own[0]) return own.length > 1 ? own : [own[0], own[0]];
  return named.get(palette) ?? named.get('party') ?? [WHITE, WHITE];
}

export type WheelSlots = readonly (readonly [value: number, color: string])[];
const chosenSlots = new WeakMap<WheelSlots, Map<number, number>>();

/** The value for the slot of a colour wheel that comes nearest to a colour. */
export function nearestSlot(slots: WheelSlots, r: number, g: number, b: number): number {
  const key = (Math.round(r * 15) << 8) | (Math.round(g * 15) << 4) | Math.round(b * 15);
  let chosen = chosenSlots.get(slots);
  if (!chosen) {
    chosen = new Map();
    chosenSlots.set(slots, chosen);
  }
  const known = chosen.get(key);
  if (known !== undefined) return known;
  let nearest = slots[0]?.[0] ?? 0;
  let least = 9;
  for (const [value, text] of slots) {
    const [red, green, blue] = colorOf(text);
    const distance = (red - r) ** 2 + (green - g) ** 2 + (blue - b) ** 2;
    if (distance >= least) continue;
    least = distance;
    nearest = value;
  }
  chosen.set(key, nearest);
  return nearest;
}
