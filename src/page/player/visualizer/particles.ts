/** Dots that drift upwards, each carried by its own part of the spectrum and thrown about by the beat. */
import { type Design, glow, glowBehindCover } from './scene';

const COUNT = 160;
const MARGIN = 0.05;

/** Positions are shares of the picture; a dot with a greater depth is larger and follows higher notes. */
const particles = Array.from({ length: COUNT }, () => ({
  x: Math.random(),
  y: Math.random(),
  depth: Math.random(),
  angle: Math.random() * 2 * Math.PI,
}));

/** What leaves the picture comes back on the other side. */
function wrapped(position: number): number {
  if (position < -MARGIN) return 1 + MARGIN;
  return position > 1 + MARGIN ? -MARGIN : position;
}

export const drawParticles: Design = (scene) => {
  const { context, width, height, frames, bands, bass, intensity, push, beatGlow, paint } = scene;
  for (const particle of particles) {
    const { depth } = particle;
    const value = bands[Math.floor(depth * 40)] ?? 0;
    const speed = (0.0006 + 0.004 * value * intensity) * (1 + 6 * push) * frames;
    particle.angle += (0.002 + 0.02 * value) * frames;
    particle.x = wrapped(particle.x + Math.cos(particle.angle) * speed);
    particle.y = wrapped(particle.y + Math.sin(particle.angle) * speed - 0.0004 * frames);

    const radius = 1.2 + 2 * depth + 4 * value * intensity;
    const opacity = 0.25 + 0.7 * value;
    const color = (share: number) => paint(Math.floor(90 * depth), 90, opacity * share);
    const dot = { x: particle.x * width, y: particle.y * height, radius };
    glow(context, { ...dot, radius: radius * 3.5 }, color, 0.4);
    context.fillStyle = color(1);
    context.beginPath();
    context.arc(dot.x, dot.y, dot.radius, 0, 2 * Math.PI);
    context.fill();
  }
  glowBehindCover(scene, 1.5 + 0.8 * bass * intensity, 0.2 + 0.25 * beatGlow);
};
