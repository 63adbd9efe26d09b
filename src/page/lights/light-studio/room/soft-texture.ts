import { CanvasTexture, type Texture } from 'three';

const SIZE = 128;

type Stop = readonly [place: number, color: string];

/** Colours around the middle of a square. */
function roundTexture(stops: readonly Stop[]): Texture {
  const canvas = new OffscreenCanvas(SIZE, SIZE);
  const pen = canvas.getContext('2d') as OffscreenCanvasRenderingContext2D;
  const light = pen.createRadialGradient(SIZE / 2, SIZE / 2, 0, SIZE / 2, SIZE / 2, SIZE / 2);
  for (const [place, color] of stops) light.addColorStop(place, color);
  pen.fillStyle = light;
  pen.fillRect(0, 0, SIZE, SIZE);
  return new CanvasTexture(canvas);
}

/** A round light with a soft edge, which every glow and light spot shows. */
export const softTex = (): Texture =>
  roundTexture([
    [0, 'rgb(255 255 255)'],
    [0.25, 'rgb(255 255 255 / 0.65)'],
    [0.6, 'rgb(255 255 255 / 0.18)'],
    [1, 'rgb(255 255 255 / 0)'],
  ]);

/** Floor and walls are darker towards their edges. */
export const poolTex = (): Texture =>
  roundTexture([
    [0, '#fff'],
    [0.5, '#dcdcdc'],
    [1, '#8c8c8c'],
  ]);
