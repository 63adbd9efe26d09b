/** How the wallpaper is set. The record follows the user to other devices, which may add fields of their own. */
import { readJson, writeJson } from '../../core/storage';
import type { WallpaperSettings } from '../../facades/designs';

const KEY = 'kavoron_fs_wall';

const DEFAULTS: Readonly<WallpaperSettings> = {
  on: false,
  src: 'cover',
  fit: 'cover',
  dim: 25,
  hue: 0,
  hueRotate: false,
  hueDur: 24,
  hueBeat: false,
  hueBass: false,
  hueBassStr: 100,
  resetSilent: false,
  blurBeat: false,
  blurStr: 10,
  bounce: true,
  bounceStr: 60,
  shake: true,
  shakeStr: 80,
  hilight: true,
  hilightStr: 30,
  wobble: false,
  wobbleStr: 12,
  wobbleSpeed: 80,
  glitch: false,
  glitchFreq: 10,
  glitchErr: 10,
  glitchBass: 100,
  glitchOpacity: 80,
};
const kinds = new Map(Object.entries(DEFAULTS).map(([name, value]) => [name, typeof value]));

/** What is missing or of another kind gets its default. */
function complete(given: unknown): WallpaperSettings {
  const sound = Object.entries(given instanceof Object ? given : {}).filter(
    ([name, value]) => !kinds.has(name) || kinds.get(name) === typeof value,
  );
  return { ...DEFAULTS, ...Object.fromEntries(sound) };
}

let settings = complete(readJson(KEY));

/** Changes in place while a slider moves, so it is read anew each time. */
export const wallpaperSettings = (): Readonly<WallpaperSettings> => settings;

/** Holds from the next frame on, and is kept with the next `keepSettings`. */
export function changeSettings(changes: Partial<WallpaperSettings>): void {
  settings = { ...settings, ...changes };
}

export function keepSettings(): void {
  writeJson(KEY, settings);
  window.dispatchEvent(new Event('kavoron-design-changed'));
}

/** Takes over what another device has set, and doesn't tell it back. */
export function replaceWallpaper(given: unknown): void {
  if (!(given instanceof Object) || Array.isArray(given)) return;
  settings = complete(given);
  writeJson(KEY, settings);
}
