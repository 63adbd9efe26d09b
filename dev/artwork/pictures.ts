/** Every picture by its file name, painted in a browser page. */
import { SEASONS } from '../../src/shared/season';
import { FOCUS, type Size } from '../../src/splash/picture-layout';
import { Brush } from './brush';
import { paintEmblem } from './emblem';
import { scenes } from './scenes';

declare global {
  interface Window {
    pictureNames: string[];
    paintPicture(name: string): Promise<string>;
  }
}

const logo = new Image();
logo.src = '/img/logo.svg';
await logo.decode();
const markup = await (await fetch(logo.src)).text();
const bars = new Path2D(/<path d="([^"]+)/.exec(markup)?.[1]);

const PORTRAIT: Size = { width: 1000, height: 1500 };
/** Behind the fullscreen player. */
const LANDSCAPE: Size = { width: 1920, height: 1200 };

function paintSeason(
  season: keyof typeof scenes,
  { width, height }: Size,
  focus: (typeof FOCUS)[typeof season],
) {
  const brush = new Brush(width, height, season.length * 7919);
  const sign = { x: focus.x * width, y: focus.y * height };
  const half = focus.half * height;
  scenes[season](brush, sign, half);
  brush.bloom(26, 0.35);
  paintEmblem(brush, bars, sign, half);
  brush.finish();
  return brush.canvas;
}

function paintIcon(): OffscreenCanvas {
  const { canvas, ctx } = new Brush(512, 512, 0);
  ctx.drawImage(logo, 0, 0, 512, 512);
  return canvas;
}

const pictures = new Map([['icon.png', paintIcon]]);
for (const season of Object.keys(scenes) as (keyof typeof scenes)[]) {
  pictures.set(`season_${season}_portrait.jpg`, () => paintSeason(season, PORTRAIT, FOCUS[season]));
}
for (const season of SEASONS) {
  const { y, half } = FOCUS[season];
  pictures.set(`season_${season}.jpg`, () => paintSeason(season, LANDSCAPE, { x: 0.5, y, half }));
}

window.pictureNames = [...pictures.keys()];
window.paintPicture = async (name) => {
  const canvas = pictures.get(name)?.();
  if (!canvas) throw new Error(`No picture "${name}"`);
  const type = name.endsWith('.png') ? 'image/png' : 'image/jpeg';
  const bytes = new Uint8Array(await (await canvas.convertToBlob({ type, quality: 0.88 })).arrayBuffer());
  let text = '';
  for (const byte of bytes) text += String.fromCharCode(byte);
  return btoa(text);
};
