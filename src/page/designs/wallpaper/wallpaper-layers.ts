/** The wallpaper's layers in the fullscreen player, and which picture they show. */
import './wallpaper-layers.css';
import { assign } from '../../../shared/assign';
import { state } from '../../core/page';
import type { WallpaperSettings } from '../../facades/designs';
import { byId } from '../../ui/markup/elements';
import { create, html, setBackground } from '../../ui/markup/markup';
import { seasonNow } from '../seasons/seasons';
import { drawGlitch } from './wall-glitch';
import type { WallFrame } from './wall-motion';
import { ownFile } from './wallpaper-file';
import { wallpaperSettings } from './wallpaper-settings';

/** Wider than this in relation to its height, a window gets the picture that lies down. */
const UPRIGHT = 1.15;

/** The picture of the season in force, which takes the place of every other one. */
export function seasonPicture(): { address: string; isUpright: boolean } | null {
  const season = seasonNow();
  if (!season) return null;
  const isUpright = innerHeight > UPRIGHT * innerWidth;
  return { address: `../img/season_${season}${isUpright ? '_portrait' : ''}.jpg`, isUpright };
}

const part = <E extends HTMLElement = HTMLElement>(name: string) =>
  byId('fsWall').querySelector(`.${name}`) as E;

/** What shows now: the address of a picture, and whether it is a video. */
let shown: { address: string | null; isVideo: boolean } | undefined;
/** The same once more for the glitch, which draws it; loaded when there is one. */
let copy: HTMLImageElement | undefined;
export const wallSize = { width: 0, height: 0 };

export function addWall(): void {
  const wall = create(html`<div id="fsWall">
    <div class="fsw-layer"><div class="fsw-img"></div></div>
    <canvas class="fsw-glitch" hidden></canvas>
    <div class="fsw-dim"></div>
  </div>`);
  byId('fsAmbient').after(wall);
  new ResizeObserver(([entry]) => {
    if (entry) assign(wallSize, { width: entry.contentRect.width, height: entry.contentRect.height });
  }).observe(wall);
}

const video = () => part('fsw-layer').querySelector('video');

function showVideo(address: string): void {
  const element = video() ?? document.createElement('video');
  assign(element, { muted: true, loop: true, playsInline: true, src: address });
  part('fsw-layer').append(element);
  void element.play().catch(() => {});
}

/** Shows what the settings, the season and the song ask for, and changes nothing where that is there already. */
export function choosePicture(season: string | null): void {
  const { src, fit } = wallpaperSettings();
  const file = src === 'file' ? ownFile() : null;
  byId('fsWall').classList.toggle('fit-contain', !season && fit === 'contain');
  const address = season ?? file?.address ?? state.fsBakeSrc;
  const isVideo = !season && file?.isVideo === true;
  if (shown?.address === address && shown.isVideo === isVideo) return;
  shown = { address, isVideo };
  video()?.remove();
  const picture = part('fsw-img');
  if (season) picture.style.backgroundImage = `url("${season}")`;
  else setBackground(picture, isVideo ? null : address);
  if (isVideo && address) showVideo(address);
}

/** Its place in the player is taken exactly while it shows, and a video plays only then. */
export function showWall(active: boolean): void {
  if (document.body.classList.contains('kav-wall') === active) return;
  document.body.classList.toggle('kav-wall', active);
  if (active)
    void video()
      ?.play()
      .catch(() => {});
  else video()?.pause();
}

function glitchPicture(): HTMLImageElement | HTMLVideoElement | null {
  const playing = video();
  if (playing || !shown?.address) return playing;
  const { href } = new URL(shown.address, document.baseURI);
  if (copy?.src !== href) {
    copy = new Image();
    copy.crossOrigin = 'anonymous';
    copy.src = href;
  }
  return copy;
}

function showGlitch({ isGlitching, transform, filter }: WallFrame, settings: WallpaperSettings): void {
  const canvas = part<HTMLCanvasElement>('fsw-glitch');
  // Loaded before it is needed.
  const picture = settings.glitch ? glitchPicture() : null;
  canvas.hidden = !isGlitching || !picture;
  if (canvas.hidden || !picture) return;
  // Half the size is enough for what is broken anyway.
  const width = Math.max(2, Math.trunc(wallSize.width / 2));
  const height = Math.max(2, Math.trunc(wallSize.height / 2));
  if (canvas.width !== width || canvas.height !== height) assign(canvas, { width, height });
  assign(canvas.style, { transform, filter, opacity: String(settings.glitchOpacity / 100) });
  const whole = byId('fsWall').classList.contains('fit-contain');
  drawGlitch(canvas, picture, { error: settings.glitchErr, whole });
}

export function moveWall(frame: WallFrame, settings: WallpaperSettings): void {
  const { transform, filter, dim } = frame;
  assign(part('fsw-layer').style, { transform, filter });
  part('fsw-dim').style.opacity = dim.toFixed(3);
  showGlitch(frame, settings);
}
