/** The music as the overlay moves to it: levels that rise fast and fall softly, and beats that fade away. */
import type { OverlayAudioFrame } from '../shared/stream-overlay';
import { hsl } from './colors';
import { overlay } from './overlay-state';
import { spawnBurst } from './sparks';

const MOST_BANDS = 48;
const USUAL_BANDS = 32;
/** In milliseconds without word of the music, after which there is none. */
const PATIENCE = 600;
/** The made-up song's beats. */
const DEMO_BEAT = 60_000 / 124;

export const music = {
  levels: new Float32Array(MOST_BANDS),
  smoothed: new Float32Array(MOST_BANDS),
  bandCount: USUAL_BANDS,
  bass: 0,
  /** These two jump up on a beat. */
  kick: 0,
  flash: 0,
  /** In degrees, of the rainbow's first colour. */
  hue: 0,
};
export const isSilent = () => music.smoothed.every((level) => level < 0.004);

let heardAt = 0;
let demoBeatAt = 0;

export function hear({ f, b, k }: OverlayAudioFrame): void {
  heardAt = performance.now();
  music.bandCount = Math.min(f.length, MOST_BANDS);
  for (let i = 0; i < music.bandCount; i++) music.levels[i] = (f[i] ?? 0) / 100;
  music.bass = b / 100;
  if (k > 0) onBeat(k / 100);
}

function onBeat(strength: number): void {
  music.kick = Math.max(music.kick, strength);
  music.flash = Math.max(music.flash, strength);
  music.hue += 20 + 40 * strength;
  const { particles } = overlay.design.fx;
  if (particles > 0) spawnBurst(Math.round(4 + particles * 18 * strength));
}

function makeUp(now: number): void {
  music.bandCount = USUAL_BANDS;
  if (!overlay.isDemo) {
    music.levels.fill(0, 0, USUAL_BANDS);
    music.bass = 0;
    return;
  }
  const phase = (now % DEMO_BEAT) / DEMO_BEAT;
  for (let i = 0; i < USUAL_BANDS; i++) {
    const beat = 0.25 + 0.5 * (1 - phase) ** 3 * (i < 8 ? 1 : 0.35);
    music.levels[i] = Math.max(0, beat * (0.6 + 0.4 * Math.sin(now / 300 + 0.7 * i)) * (1 - i / 50));
  }
  music.bass = (1 - phase) ** 2;
  if (now - demoBeatAt <= DEMO_BEAT) return;
  demoBeatAt = now - (now % DEMO_BEAT);
  onBeat(0.8);
}

export const rainbowSpeed = () => overlay.design.fx.rainbowSpeed || 1;

/** `frames` is the time since the last picture in sixtieths of a second, `seconds` the same in seconds. */
export function followMusic(now: number, seconds: number, frames: number): void {
  if (now - heardAt > PATIENCE) makeUp(now);
  const { levels, smoothed } = music;
  for (let i = 0; i < MOST_BANDS; i++) {
    const level = levels[i] ?? 0;
    const former = smoothed[i] ?? 0;
    smoothed[i] = former + (level - former) * Math.min(1, (level > former ? 0.55 : 0.18) * frames);
  }
  music.kick *= 0.86 ** frames;
  music.flash *= 0.8 ** frames;
  const speed = rainbowSpeed();
  music.hue += seconds * 40 * speed * (1 + 2 * music.bass);
  if (overlay.design.theme.colorMode !== 'rainbow') return;
  overlay.a1 = hsl(music.hue * speed, 0.95, 0.6);
  overlay.a2 = hsl(music.hue * speed + 70, 0.95, 0.6);
}
