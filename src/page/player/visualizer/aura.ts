/** A light behind the cover that swells with the bass, and a ring that leaves it on each beat. */
import { type Design, glowBehindCover } from './scene';

let rings: { offset: number; opacity: number }[] = [];

export function forgetRings(): void {
  rings = [];
}

export const drawAura: Design = (scene) => {
  const { context, frames, bass, energy, intensity, beatGlow, isBeat, cover, paint } = scene;
  glowBehindCover(scene, 1.4 + 1.6 * bass * intensity, 0.35 + 0.3 * beatGlow);
  glowBehindCover(scene, 2.4 + 2 * energy * intensity, 0.12, 40);

  if (isBeat) rings.push({ offset: 0, opacity: 0.7 });
  rings = rings.filter(({ opacity }) => opacity > 0.02);
  context.lineWidth = 3;
  for (const ring of rings) {
    ring.offset += (4 + 10 * energy) * frames;
    ring.opacity *= 0.965 ** frames;
    context.strokeStyle = paint(20, 90, ring.opacity);
    context.beginPath();
    context.arc(cover.x, cover.y, cover.radius + ring.offset, 0, 2 * Math.PI);
    context.stroke();
  }
};
