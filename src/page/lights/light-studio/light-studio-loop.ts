/** The light studio's frames: they come only as fast as the chosen quality wants them, and the machine can give them. */
import { isSeen } from '../../core/seen';
import { rig } from '../light-show/show-rig';
import { S3, studio } from './light-studio-state';

export interface Quality {
  /** Pixels of the room for each of the window's. */
  res: number;
  /** Frames a second at most. */
  fps: number;
}

const QUAL = {
  high: { res: 1.5, fps: 60 },
  mid: { res: 1, fps: 30 },
  low: { res: 0.6, fps: 20 },
} as const satisfies Record<string, Quality>;

const PLAN_FPS = 20;
/** Frames come a little early or late. */
const TOLERANCE = 3;
/** Milliseconds that pictures may take on average, and what counts of one at most: the first ones prepare the others. */
const [TOO_SLOW, MOST_COUNTED] = [30, 500];
const MEASURED_FRAMES = 90;

/** What "auto" stands for; it only goes down. */
let automatic: 'mid' | 'low' = 'mid';
let frames = 0;
let time = 0;

const isChosen = (quality: string): quality is keyof typeof QUAL => Object.hasOwn(QUAL, quality);

/** The quality in which the 3D room is drawn. */
export function qual(): Quality {
  const { quality } = rig.settings;
  return QUAL[isChosen(quality) ? quality : automatic];
}

export function resetQuality(): void {
  automatic = 'mid';
  frames = 0;
  time = 0;
  S3.size = '';
}

/** Lowers the automatic quality when pictures of the 3D room take too long, in milliseconds. */
export function measure(took: number): void {
  if (isChosen(rig.settings.quality)) return;
  time += Math.min(took, MOST_COUNTED);
  frames++;
  const isSlow = time > TOO_SLOW * MEASURED_FRAMES;
  if (!isSlow && frames < MEASURED_FRAMES) return;
  if (isSlow && automatic === 'mid') {
    automatic = 'low';
    S3.size = '';
  }
  frames = 0;
  time = 0;
}

interface FrameWork {
  /** Draws the stage. */
  draw(time: number): void;
  /** Brings the texts and meters up to date; it is called on every frame. */
  readOut(now: number): void;
}

let next = 0;
let lastDrawn = 0;
let hasFailed = false;

function drawStage(now: number, { draw }: FrameWork): void {
  const fps = studio.view === '3d' ? qual().fps : PLAN_FPS;
  if (now - lastDrawn < 1000 / fps - TOLERANCE) return;
  lastDrawn = now;
  try {
    draw(now);
  } catch (failure) {
    // It would fail on every frame.
    if (!hasFailed) console.error('Licht-Studio', failure);
    hasFailed = true;
  }
}

export function startLoop(work: FrameWork): void {
  stopLoop();
  const step = (now: number) => {
    next = requestAnimationFrame(step);
    if (!isSeen()) return;
    drawStage(now, work);
    work.readOut(now);
  };
  next = requestAnimationFrame(step);
}

export function stopLoop(): void {
  cancelAnimationFrame(next);
}
