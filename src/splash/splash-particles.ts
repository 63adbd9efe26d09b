/** Snow, petals, leaves and sparks in front of the seasonal picture, drawn about 30 times a second. */
import { assign } from '../shared/assign';
import type { BaseSeason, Season } from '../shared/season';
import { between } from './splash-elements';

type Kind = 'snow' | 'petal' | 'leaf' | 'ember' | 'gold' | 'light';

const KINDS: Record<Season | BaseSeason, Kind> = {
  halloween: 'ember',
  xmas: 'snow',
  silvester: 'gold',
  ostern: 'petal',
  spring: 'petal',
  summer: 'light',
  autumn: 'leaf',
  winter: 'snow',
};
const COUNTS: Record<Kind, number> = { snow: 80, petal: 34, leaf: 34, ember: 46, gold: 46, light: 46 };

const FLAKE_COLORS = {
  petal: ['255,194,220', '255,227,239', '255,246,176', '243,209,255'],
  leaf: ['232,120,40', '214,82,30', '240,170,60', '170,70,30'],
};
const SPARK_COLORS = { ember: '255,140,40', gold: '255,214,110', light: '255,236,170' };

const TURN = 6.28;

interface Particle {
  x: number;
  y: number;
  /** Nearness to the viewer, up to 1. */
  z: number;
  phase: number;
  speed: number;
  angle: number;
  turnRate: number;
  color: number;
}

function createParticle(width: number, y: number): Particle {
  return {
    x: between(0, width),
    y,
    z: between(0.3, 1),
    phase: between(0, TURN),
    speed: between(0.4, 1.2),
    angle: between(0, TURN),
    turnRate: between(-1.5, 1.5),
    color: Math.floor(between(0, 4)),
  };
}

/** Moves a particle on by `seconds` and draws it; answers the row where a particle that left starts again. */
type Draw = (
  context: CanvasRenderingContext2D,
  particle: Particle,
  seconds: number,
  height: number,
) => number | null;

const drawSnow: Draw = (context, particle, seconds, height) => {
  const { z, phase } = particle;
  particle.y += (18 + 42 * z) * seconds;
  particle.x += Math.sin(0.6 * phase) * 0.35 * z;
  if (particle.y > height + 6) return -6;
  context.fillStyle = `rgba(255,255,255,${0.35 + 0.55 * z})`;
  context.beginPath();
  context.arc(particle.x, particle.y, 0.7 + 2.1 * z, 0, TURN);
  context.fill();
  return null;
};

const drawFlake =
  (kind: 'petal' | 'leaf'): Draw =>
  (context, particle, seconds, height) => {
    const { z, phase } = particle;
    particle.y += (kind === 'petal' ? 16 + 26 * z : 26 + 34 * z) * seconds;
    particle.x += Math.sin(0.7 * phase) * 0.7 * z + 8 * seconds;
    particle.angle += particle.turnRate * seconds;
    if (particle.y > height + 10) return -10;
    const width = (kind === 'petal' ? 4 : 5) + 4 * z;
    context.save();
    context.translate(particle.x, particle.y);
    context.rotate(particle.angle);
    context.scale(1, 0.45 + 0.55 * Math.abs(Math.sin(phase)));
    context.fillStyle = `rgba(${FLAKE_COLORS[kind][particle.color]},${0.55 + 0.4 * z})`;
    context.beginPath();
    context.ellipse(0, 0, width, 0.55 * width, 0, 0, TURN);
    context.fill();
    context.restore();
    return null;
  };

const drawSpark =
  (kind: 'ember' | 'gold' | 'light'): Draw =>
  (context, particle, seconds, height) => {
    const { z, phase, speed } = particle;
    const floating = kind === 'light';
    particle.y -= (floating ? 10 + 22 * speed : 22 + 40 * speed) * seconds;
    particle.x += Math.sin(phase) * 0.3;
    if (particle.y < -6) return height + 6;
    const flicker = 0.55 + 0.45 * Math.sin((kind === 'gold' ? 5 : 3) * phase);
    const reach = 3 * ((floating ? 0.8 : 1.1) + 1.6 * z);
    const glow = context.createRadialGradient(particle.x, particle.y, 0, particle.x, particle.y, reach);
    glow.addColorStop(0, `rgba(${SPARK_COLORS[kind]},${0.9 * flicker * z})`);
    glow.addColorStop(1, `rgba(${SPARK_COLORS[kind]},0)`);
    context.fillStyle = glow;
    context.beginPath();
    context.arc(particle.x, particle.y, reach, 0, TURN);
    context.fill();
    return null;
  };

const DRAW: Record<Kind, Draw> = {
  snow: drawSnow,
  petal: drawFlake('petal'),
  leaf: drawFlake('leaf'),
  ember: drawSpark('ember'),
  gold: drawSpark('gold'),
  light: drawSpark('light'),
};

/** Answers a function that ends it. */
export function startParticles(canvas: HTMLCanvasElement, season: Season | BaseSeason): () => void {
  const context = canvas.getContext('2d');
  if (!context) return () => {};
  const kind = KINDS[season];
  let width = 0;
  let height = 0;
  const resize = () => {
    const ratio = Math.min(2, devicePixelRatio);
    width = innerWidth;
    height = innerHeight;
    canvas.width = width * ratio;
    canvas.height = height * ratio;
    context.setTransform(ratio, 0, 0, ratio, 0, 0);
  };
  resize();
  addEventListener('resize', resize);

  const particles = Array.from({ length: COUNTS[kind] }, () => createParticle(width, between(0, height)));
  let drawnAt: number | null = null;
  let frame = requestAnimationFrame(function draw(now) {
    frame = requestAnimationFrame(draw);
    if (drawnAt !== null && now - drawnAt < 30) return;
    const seconds = drawnAt === null ? 0.03 : Math.min(0.1, (now - drawnAt) / 1000);
    drawnAt = now;
    context.clearRect(0, 0, width, height);
    for (const particle of particles) {
      particle.phase += 2 * seconds;
      const startAgainAt = DRAW[kind](context, particle, seconds, height);
      if (startAgainAt !== null) assign(particle, createParticle(width, startAgainAt));
    }
  });
  return () => {
    cancelAnimationFrame(frame);
    removeEventListener('resize', resize);
    context.clearRect(0, 0, width, height);
  };
}
