/** Draws the music over the whole background of the fullscreen player, and moves the cover with the beat. */
import { byId } from '../../ui/markup/elements';
import { createRest, onFullscreenFrames, pace } from '../fullscreen-frames/fullscreen-frames';
import { createMeter } from '../fullscreen-frames/level-meter';
import { drawAura, forgetRings } from './aura';
import { followBeat, pulse } from './beat-pulse';
import { drawParticles } from './particles';
import { drawRing } from './ring';
import { type Design, glow } from './scene';
import { coverCircle, measureCover, measureSoon, restCover, shakeCover } from './shaken-cover';
import { getVisualizerBars } from './spectrum-bands';
import { drawBars } from './spectrum-bars';
import { forgetLook, lookAt, paintOf } from './visualizer-look';
import { drawWaves } from './wave';

const DESIGNS: Readonly<Record<string, Design>> = {
  ring: drawRing,
  bars: drawBars,
  wave: drawWaves,
  aura: drawAura,
  particles: drawParticles,
};
/** These move on by themselves when nothing sounds. */
const RESTLESS: readonly Design[] = [drawWaves, drawParticles];
/** What a band does below this can't be seen. */
const LEAST_STEP = 0.001;

const BANDS = 96;
const bands = Array.from({ length: BANDS }, () => 0);
const meters = bands.map(() => createMeter());
/** The hue of the rainbow, and how far a beat will still turn it. */
let hue = 0;
let hueAhead = 0;
let shownBeat = '';

const meanOf = (values: readonly number[]) => values.reduce((sum, value) => sum + value, 0) / values.length;

/** Bands rise fast and fall slowly, and are the higher the more they move; tells whether any does. */
function readBands(frames: number): boolean {
  let moves = false;
  getVisualizerBars(BANDS).forEach((level, band) => {
    const shown = bands[band] ?? 0;
    const value = level * (0.4 + 0.6 * (meters[band]?.(level, frames) ?? 1));
    const step = (value - shown) * (value > shown ? 0.8 : 0.26);
    bands[band] = shown + step;
    moves ||= Math.abs(step) > LEAST_STEP;
  });
  return moves;
}

function turnHue(energy: number, level: number, struck: number, frames: number): void {
  if (struck > 0) hueAhead += 25 + 45 * struck;
  const step = Math.min(hueAhead, 18 * frames);
  hueAhead -= step;
  hue = (hue + (0.15 + 0.8 * energy + 4 * level ** 2) * frames + step) % 360;
}

/** The background's growth with the beat, which comes on top of its breathing. */
function growBackground(share: number): void {
  const beat = share > 0 ? share.toFixed(3) : '';
  if (beat === shownBeat) return;
  shownBeat = beat;
  byId('fsAmbient').style.setProperty('--beat', beat);
}

function rest(): void {
  restCover();
  growBackground(0);
  pulse.kick = pulse.flash = 0;
}

/** Shakes cover and background, and gives the shift that the picture takes part in. */
function shake(strength: number, rainbow: boolean): { x: number; y: number } {
  growBackground(0.12 * strength);
  if (strength <= 0.01) {
    restCover();
    return { x: 0, y: 0 };
  }
  const jitter = () => (Math.random() - 0.5) * 0.6;
  const x = 14 * strength * (Math.cos(pulse.angle) + jitter());
  const y = 14 * strength * (Math.sin(pulse.angle) + jitter());
  const splitHue = rainbow && strength > 0.25 ? hue : undefined;
  shakeCover({ x, y, angle: pulse.angle, strength, splitHue });
  return { x: 0.6 * x, y: 0.6 * y };
}

/** The part of the player that no docked panel covers. */
const stage = () => byId('fsStage');
let stageWidth = 0;
let resized = true;

/** One canvas pixel a layout pixel: more adds nothing to soft shapes, and costs twice the time. */
function fitCanvas(canvas: HTMLCanvasElement): void {
  if (!resized) return;
  resized = false;
  canvas.width = Math.max(1, canvas.clientWidth);
  canvas.height = Math.max(1, canvas.clientHeight);
  stageWidth = stage().clientWidth;
  measureSoon();
}

function createFrame(canvas: HTMLCanvasElement, context: CanvasRenderingContext2D) {
  let lastFrame = performance.now();
  const paceOf = createRest();

  return (now: number) => {
    const look = lookAt(now);
    const design = Object.hasOwn(DESIGNS, look.design) ? DESIGNS[look.design] : undefined;
    if (design !== drawAura) forgetRings();
    canvas.hidden = !design;
    if (!design) {
      rest();
      return pace.resting;
    }
    fitCanvas(canvas);
    measureCover(now);
    const { width, height } = canvas;
    const frames = Math.min(0.05, (now - lastFrame) / 1000 || 0.016) * 60;
    lastFrame = now;

    const moves = readBands(frames) || look.rainbow || RESTLESS.includes(design);
    const spectrumBass = meanOf(bands.slice(0, 4));
    const energy = meanOf(bands);
    const { level, struck } = followBeat(spectrumBass, now, frames);
    const bass = Math.max(spectrumBass, 0.9 * level);
    turnHue(energy, level, struck, frames);
    const effect = look.beatEffects ? look.intensity * (look.rainbow ? 1 : 0.55) : 0;
    const { x, y } = shake(pulse.kick * effect, look.rainbow);
    const cover = coverCircle(stageWidth, height);
    const paint = paintOf(look, hue);

    context.clearRect(0, 0, width, height);
    context.save();
    context.translate(x, y);
    design({
      context,
      width: stageWidth,
      height,
      time: now / 1000,
      frames,
      bands,
      bass,
      energy,
      intensity: look.intensity,
      push: look.beatEffects ? pulse.kick : 0,
      beatGlow: pulse.glow,
      isBeat: struck > 0,
      cover,
      paint,
    });
    context.restore();

    const flash = pulse.flash * effect;
    if (flash > 0.02) {
      const radius = Math.max(width, height) * (0.6 + 0.5 * flash);
      glow(context, { ...cover, radius }, (share) => paint(0, 1, share), (look.rainbow ? 0.28 : 0.2) * flash);
    }
    return paceOf(moves, now);
  };
}

export function startVisualizer(): void {
  const canvas = byId('fsBgViz', HTMLCanvasElement);
  const context = canvas.getContext('2d');
  if (!context) return;
  onFullscreenFrames(createFrame(canvas, context), rest);

  new ResizeObserver(() => {
    resized = true;
  }).observe(stage());
  byId('fsPlayer').addEventListener('transitionend', ({ target }) => {
    // The background is always on the move, and moves nothing else.
    if (target !== byId('fsAmbient')) measureSoon();
  });
  window.addEventListener('storage', forgetLook);
  window.addEventListener('kavoron-design-changed', forgetLook);
}
