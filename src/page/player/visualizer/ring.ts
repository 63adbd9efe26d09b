/** Bars of light around the cover. */
import { type Design, glowBehindCover } from './scene';

const BARS = 96;

export const drawRing: Design = (scene) => {
  const { context, bands, bass, intensity, push, beatGlow, cover, paint } = scene;
  const inner = 1.08 * cover.radius + 6;
  const width = Math.max(2, ((2 * Math.PI * inner) / BARS) * 0.55);
  const reach = cover.radius * 0.5 * intensity * (1 + 0.6 * push);

  const drawBars = (lineWidth: number, opacity: number) => {
    context.lineWidth = lineWidth;
    for (let bar = 0; bar < BARS; bar++) {
      // The right half goes up the spectrum, the left half mirrors it, so that the ring has no seam.
      const band = bar < BARS / 2 ? bar : BARS - 1 - bar;
      const value = bands[band] ?? 0;
      const angle = (bar / BARS) * 2 * Math.PI - Math.PI / 2;
      const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
      // The song's name stands below the cover: no bar reaches past its lower edge.
      const outer = Math.min(inner + 6 + value * reach, (cover.radius - width) / Math.max(0, sin));
      if (outer <= inner) continue;
      context.strokeStyle = paint(band * 2, BARS, opacity);
      context.beginPath();
      context.moveTo(cover.x + cos * inner, cover.y + sin * inner);
      context.lineTo(cover.x + cos * outer, cover.y + sin * outer);
      context.stroke();
    }
  };
  context.lineCap = 'round';
  // Wide, faint passes under the bright one glow like a blur, at a fraction of its cost.
  const glowing = Math.min(1.4, intensity);
  drawBars(width + 12 * intensity, 0.09 * glowing);
  drawBars(width + 5 * intensity, 0.15 * glowing);
  drawBars(width, 0.9);
  glowBehindCover(scene, 1.6 + 0.8 * bass * intensity, 0.22 + 0.25 * beatGlow);
};
