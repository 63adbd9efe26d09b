import { CanvasTexture, type Texture } from 'three';

const SIZE = 128;
const STOPS = [
  [0, 1],
  [0.25, 0.65],
  [0.6, 0.18],
  [1, 0],
] as const;

/** A round light with a soft edge, which every glow and light spot shows. */
export function softTex(): Texture {
  const canvas = new OffscreenCanvas(SIZE, SIZE);
  const pen = canvas.getContext('2d') as OffscreenCanvasRenderingContext2D;
  const light = pen.createRadialGradient(SIZE / 2, SIZE / 2, 0, SIZE / 2, SIZE / 2, SIZE / 2);
  for (const [place, opacity] of STOPS) light.addColorStop(place, `rgb(255 255 255 / ${opacity})`);
  pen.fillStyle = light;
  pen.fillRect(0, 0, SIZE, SIZE);
  return new CanvasTexture(canvas);
}
