/**
 * A picture or video behind the fullscreen player that moves with the music: the song's cover, a file of the user's own, or
 * for a while that of the season. Nothing runs while the player is closed or nobody sees it.
 */
import { state } from '../../core/page';
import { onSignInChange } from '../../core/session';
import { whenLoaded } from '../../core/started';
import { readBeat } from '../../dj/beat/beat';
import type { WallpaperSettings } from '../../facades/designs';
import { createRest, onFullscreenFrames, pace } from '../../player/fullscreen-frames/fullscreen-frames';
import { WallMotion } from './wall-motion';
import { loadFile } from './wallpaper-file';
import { addWall, choosePicture, moveWall, seasonPicture, showWall, wallSize } from './wallpaper-layers';
import { replaceWallpaper, wallpaperSettings } from './wallpaper-settings';
import { bindTab, drawTab } from './wallpaper-tab';

const SEASON_DIM = 20;
/** Milliseconds between two looks at the season, which is stored. */
const SEASON_PACE = 1000;

const calm = matchMedia('(prefers-reduced-motion: reduce)');
const STILL: Partial<WallpaperSettings> = {
  bounce: false,
  shake: false,
  hilight: false,
  wobble: false,
  blurBeat: false,
  glitch: false,
  hueRotate: false,
  hueBeat: false,
  hueBass: false,
};

const motion = new WallMotion(wallSize);
const paceOf = createRest();
/** What the last frame looked like. */
let drawn = '';
let season: string | null = null;
let lookedAt = Number.NEGATIVE_INFINITY;

function draw(now: number) {
  if (now - lookedAt >= SEASON_PACE) {
    lookedAt = now;
    season = seasonPicture()?.address ?? null;
  }
  const settings = wallpaperSettings();
  const isActive = settings.on || season !== null;
  if (isActive) choosePicture(season);
  showWall(isActive);
  if (!isActive) return pace.resting;
  const shown = calm.matches ? { ...settings, ...STILL } : settings;
  const dim = season ? SEASON_DIM : settings.dim;
  const frame = motion.step(shown, dim, now, readBeat(now));
  moveWall(frame, shown);
  const former = drawn;
  drawn = JSON.stringify(frame);
  return paceOf(state.lastKnownPlaying || shown.glitch || drawn !== former, now);
}

function rest(): void {
  lookedAt = Number.NEGATIVE_INFINITY;
  showWall(false);
}

export function startWallpaper(): void {
  addWall();
  onFullscreenFrames(draw, rest);
  onSignInChange(() => whenLoaded(() => void loadFile()));
  window.KavoronWallpaper = {
    get: () => ({ ...wallpaperSettings() }),
    apply: replaceWallpaper,
    studioHtml: drawTab,
    bindStudio: bindTab,
  };
}
