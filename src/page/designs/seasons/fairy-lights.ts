/**
 * The fairy lights along the top of the window: they pulse with the bass, each kick moves their colours one bulb on, and
 * without music they twinkle at rest. Frames are drawn only while there is music that somebody sees.
 */
import './fairy-lights.css';
import { assign } from '../../../shared/assign';
import type { Season } from '../../../shared/season';
import { state } from '../../core/page';
import { isSeen, onSeenChange } from '../../core/seen';
import { readBeat } from '../../dj/beat/beat';
import { onPlayingChange } from '../../player/playback/what-plays';
import { html, render } from '../../ui/markup/markup';

/** In pixels. */
const BULB_GAP = 34;
const KEPT_WIDTH = 30;
/** In milliseconds: about 30 times a second is enough for bulbs. */
const SHORTEST_PAUSE = 33;
/** The player tells a little late whether it plays. */
const PATIENCE = 2500;
const AT_REST = 0.6;

const calm = matchMedia('(prefers-reduced-motion: reduce)');

const lights = {
  strip: null as HTMLElement | null,
  season: null as Season | null,
  width: 0,
  frame: 0,
  drawnAt: 0,
  awakeUntil: 0,
  level: 0.35,
  flash: 0,
  phase: 0,
  beatId: 0,
};

function lightsMarkup(width: number) {
  const count = Math.max(6, Math.floor(width / BULB_GAP));
  const arcs = Math.ceil(count / 4);
  const arc = width / arcs;
  const cable = Array.from(
    { length: arcs },
    (_, i) => `Q${((i + 0.5) * arc).toFixed(1)} 12 ${((i + 1) * arc).toFixed(1)} 2`,
  );
  const place = (_: unknown, i: number) => {
    const x = ((i + 0.5) * width) / count;
    const along = (x % arc) / arc;
    const top = 3 + 20 * along * (1 - along);
    const tilt = ((i * 37) % 21) - 10;
    const delay = -((i * 0.73) % 2.4);
    // Shares of the width, since the strip keeps its bulbs when the window grows a little.
    return html`<i style="left:${((100 * x) / width).toFixed(2)}%;top:${top.toFixed(1)}px;rotate:${tilt}deg;animation-delay:${delay.toFixed(2)}s"></i>`;
  };
  const places = Array.from({ length: count }, place);
  // One string for each phase: a kick has the next one show, so that two opacities change instead of all the bulbs.
  const strings = [0, 1, 2, 3].map((phase) => html`<div class="ph${phase}">${places}</div>`);
  return html`<svg viewBox="0 0 ${width} 12" preserveAspectRatio="none"><path d="M0 2${cable.join('')}" /></svg>
    <div class="season-glows">${strings}</div><div class="season-bulbs">${strings}</div>`;
}

function setPhase(phase: number): void {
  lights.phase = phase;
  if (lights.strip) lights.strip.dataset['ph'] = String(phase);
}

/** Says whether there was a beat or bass to follow. */
function listen(now: number, seconds: number): boolean {
  const reading = state.lastKnownPlaying && !calm.matches ? readBeat(now) : undefined;
  const isBeat = reading?.ok === true && reading.beatId !== lights.beatId;
  if (!reading?.ok || !(isBeat || reading.level > 0.02)) {
    lights.level += (AT_REST - lights.level) * Math.min(1, 3 * seconds);
    lights.flash *= 0.9;
    return false;
  }
  if (isBeat) {
    lights.beatId = reading.beatId;
    lights.flash = Math.max(lights.flash, reading.strength || 0.8);
    setPhase((lights.phase + 1) % 4);
  }
  lights.level += (0.25 + 0.75 * reading.level - lights.level) * Math.min(1, 18 * seconds);
  lights.flash *= 0.82 ** (60 * seconds);
  return true;
}

function setValue(strip: HTMLElement, name: string, value: number): void {
  const text = value.toFixed(2);
  if (strip.style.getPropertyValue(name) !== text) strip.style.setProperty(name, text);
}

function draw(now: number): void {
  lights.frame = 0;
  const { strip, drawnAt } = lights;
  if (!strip || !isSeen()) return;
  lights.frame = requestAnimationFrame(draw);
  if (now - drawnAt < SHORTEST_PAUSE) return;
  const isLive = listen(now, drawnAt && Math.min(0.1, (now - drawnAt) / 1000));
  lights.drawnAt = now;
  strip.classList.toggle('idle', !isLive);
  setValue(strip, '--lv', lights.level);
  setValue(strip, '--fl', lights.flash);
  if (state.lastKnownPlaying || now < lights.awakeUntil) return;
  cancelAnimationFrame(lights.frame);
  lights.frame = 0;
}

function wake(): void {
  lights.awakeUntil = performance.now() + PATIENCE;
  if (lights.strip && !lights.frame) lights.frame = requestAnimationFrame(draw);
}

function takeDown(strip: HTMLElement): void {
  strip.replaceChildren();
  strip.classList.remove('idle');
  strip.removeAttribute('style');
  delete strip.dataset['ph'];
  cancelAnimationFrame(lights.frame);
  assign(lights, { strip: null, season: null, width: 0, frame: 0 });
}

function spanWindow(): void {
  const { strip, width } = lights;
  if (!strip || Math.abs(innerWidth - width) <= KEPT_WIDTH) return;
  lights.width = innerWidth;
  render(strip, lightsMarkup(innerWidth));
  setPhase(lights.phase);
}

/** Hangs them up at Christmas and New Year's Eve, and takes them down afterwards. */
export function hangLights(strip: HTMLElement, season: Season | null): void {
  if (season !== 'xmas' && season !== 'silvester') {
    if (lights.strip) takeDown(strip);
    return;
  }
  if (lights.season !== season) assign(lights, { strip, season, width: Number.NEGATIVE_INFINITY });
  spanWindow();
  wake();
}

export function startLights(): void {
  window.addEventListener('resize', spanWindow);
  onSeenChange(wake);
  onPlayingChange(wake);
}
