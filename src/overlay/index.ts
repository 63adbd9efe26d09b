/** The overlay that streaming software lays over its picture: what plays, and what viewers wish for. */
import './overlay.css';
import './layouts.css';
import './song-motion.css';
import { styleCard } from './card-effects';
import { demoRecord, isDemoDue } from './demo-song';
import { applyCfg } from './design-applying';
import { connect, hearStreamStudio } from './event-stream';
import { followMusic } from './music-levels';
import { root } from './overlay-parts';
import { options, overlay } from './overlay-state';
import { followPlayback } from './playback-display';
import { fitSoon } from './running-lines';
import { isShown, onNp } from './song-change';
import { drawCanvases } from './visualizer-places';

/** In seconds: after a longer pause, motion goes on where it was instead of leaping ahead. */
const LONGEST_STEP = 0.05;

/** In milliseconds: so long the overlay fades away, and then there is nothing to style. */
const FADE = 600;

let lastFrame = 0;
let seenAt = 0;

function followSong(): void {
  overlay.isDemo = isDemoDue();
  root.classList.toggle('demo', overlay.isDemo);
  const song = overlay.isDemo ? demoRecord() : overlay.real;
  // A demo song is another record in every picture; a real one comes here only after a demo.
  if (song?.title && (overlay.isDemo || !isShown(song))) onNp(song);
}

function draw(now: number): void {
  const seconds = Math.min(LONGEST_STEP, (now - lastFrame) / 1000) || 0.016;
  const frames = seconds * 60;
  lastFrame = now;
  followSong();
  followMusic(now, seconds, frames);
  followPlayback(now);
  if (overlay.isVisible) seenAt = now;
  if (now - seenAt < FADE) styleCard(seconds);
  drawCanvases(seconds, frames);
}

function loop(now: number): void {
  requestAnimationFrame(loop);
  try {
    draw(now);
  } catch (failure) {
    console.warn('[Overlay]', failure);
  }
}

root.classList.toggle('preview', options.preview);
root.classList.toggle('green', options.green);
applyCfg();
connect();
hearStreamStudio();
addEventListener('resize', fitSoon);
requestAnimationFrame(loop);
