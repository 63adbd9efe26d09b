/** The spectrum along the bottom edge, with the bass in the middle. */
import { type Design, glowBehindCover } from './scene';

const BARS = 80;
const GAP = 4;

export const drawBars: Design = (scene) => {
  const { context, width, height, bands, bass, intensity, beatGlow, paint } = scene;
  // There is one gap fewer than bars, so the row fills the width exactly.
  const barWidth = (width - GAP * (BARS - 1)) / BARS;
  const corner = Math.min(barWidth / 2, 6);
  const middle = (BARS - 1) / 2;
  for (let bar = 0; bar < BARS; bar++) {
    const distance = Math.abs(bar - middle) / middle;
    // Both halves read the same bands outwards from the middle: bars 39 and 40 take band 1, bars 0
    // and 79 take band 80. The limit matters when fewer bands come in.
    const value = bands[Math.min(bands.length - 1, Math.floor(distance * BARS))] ?? 0;
    const barHeight = Math.max(4, value * 0.3 * height * intensity);
    const left = bar * (barWidth + GAP);
    const top = height - barHeight;

    const light = context.createLinearGradient(0, top, 0, height);
    light.addColorStop(0, paint(bar, BARS, 0.7));
    light.addColorStop(1, paint(bar, BARS, 0.04));
    context.fillStyle = light;
    context.beginPath();
    // The 8 extra pixels push the lower rounded corners below the canvas, so the bar meets the
    // edge squarely.
    context.roundRect(left, top, barWidth, barHeight + 8, corner);
    context.fill();

    context.fillStyle = paint(bar, BARS, 0.9);
    context.beginPath();
    context.roundRect(left, top - 5, barWidth, 3, 2);
    context.fill();
  }
  glowBehindCover(scene, 1.5 + 0.6 * bass * intensity, 0.16 + 0.2 * beatGlow);
};
