/** Paints the broadcast's picture on the stage's canvas, where no worker can compose it. */
import { PicturePainter, type Shot } from '../../live-picture/picture-painter';
import { manager } from '../manager-state';
import { sourceVideos } from './source-videos';

/** How the picture keeps up: pictures a second, and the smoothed milliseconds that the page spends on one tick. */
export const perf = { fps: 0, lag: 0 };

/** In milliseconds. */
const IDLE_PAUSE = 500;
/** A still window has no new frames, but viewers who have just come wait for a picture. */
const LONGEST_PAUSE = 1000;

export const pagePainter = new PicturePainter();
pagePainter.useFont('Inter');

let lastDraw = 0;
let draws = 0;
let countedSince = 0;

function shotOf(video: HTMLVideoElement): Shot | null {
  const hasPicture = video.srcObject !== null && video.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA;
  return hasPicture ? { image: video, width: video.videoWidth, height: video.videoHeight } : null;
}

function isDue(passed: number): boolean {
  if (!manager.screen && !manager.cam) return passed > IDLE_PAUSE;
  // Browsers don't tell a page that nobody sees of new frames.
  return manager.fresh !== false || document.hidden || passed > LONGEST_PAUSE;
}

/** Called on each tick. */
export function drawPagePicture(): void {
  const now = performance.now();
  if (isDue(now - lastDraw)) {
    if (manager.fresh) manager.fresh = false;
    lastDraw = now;
    draws++;
    if (manager.g) pagePainter.paint(manager.g, shotOf(sourceVideos.screen), shotOf(sourceVideos.cam));
  }
  const passed = now - countedSince;
  if (passed < 1000) return;
  perf.fps = (draws * 1000) / passed;
  draws = 0;
  countedSince = now;
}
