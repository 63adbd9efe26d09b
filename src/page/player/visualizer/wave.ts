/** Three soft waves that roll over one another. */
import { type Design, glowBehindCover } from './scene';

const STEP = 12;

/** The bands around a place from 0 to 1, blended into one another, so that the wave has no edges. */
function softValue(bands: readonly number[], place: number): number {
  // The last place stands at band 60, so with the reach of 5 nothing above band 64 shapes the
  // wave.
  const position = place * 60;
  let sum = 0;
  let weights = 0;
  for (let band = Math.max(0, Math.ceil(position - 5)); band < position + 5; band++) {
    // The weight is 1 at the position itself and falls to 0 five bands away, so a band enters and
    // leaves the sum without a jump.
    const weight = (1 + Math.cos(((band - position) / 5) * Math.PI)) / 2;
    sum += (bands[band] ?? 0) * weight;
    weights += weight;
  }
  // At the left end half of the neighbours are missing; dividing by the weights that were really
  // added keeps the level from sinking there.
  return sum / weights;
}

export const drawWaves: Design = (scene) => {
  const { context, width, height, time, bands, bass, intensity, beatGlow, paint } = scene;
  for (let layer = 0; layer < 3; layer++) {
    const amplitude = height * (0.1 + 0.05 * layer) * intensity;
    const base = height * (0.72 + 0.06 * layer);
    const phase = time * (0.6 + 0.25 * layer);

    context.beginPath();
    context.moveTo(0, height);
    // Rounded up, and the places are shares of the width, so the last point lands on the right
    // edge: 1000 pixels make 84 steps of about 11.9.
    const steps = Math.ceil(width / STEP);
    for (let step = 0; step <= steps; step++) {
      const place = step / steps;
      const value = softValue(bands, place);
      // The 0.35 keeps the wave rolling in silence; louder bands swing further.
      const swing = Math.sin(place * Math.PI * (2 + layer) + phase) * (0.35 + value);
      context.lineTo(place * width, base - (swing + value) * amplitude);
    }
    context.lineTo(width, height);
    context.closePath();

    const light = context.createLinearGradient(0, base - 2 * amplitude, 0, height);
    light.addColorStop(0, paint(30 * layer, 90, 0.38 - 0.08 * layer));
    light.addColorStop(1, paint(30 * layer, 90, 0));
    context.fillStyle = light;
    context.fill();
  }
  glowBehindCover(scene, 1.5 + 0.7 * bass * intensity, 0.18 + 0.25 * beatGlow);
};
