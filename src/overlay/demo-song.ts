/** What the stream studio's preview shows while nothing plays. */
import type { OverlayEvent } from '../shared/stream-overlay';
import { options, overlay, type Song } from './overlay-state';

const LENGTH = 214_000;

const SONGS = [
  { title: 'Nachtflug', artist: 'Mira Sol', bpm: 124 },
  {
    title: 'Wenn die Stadt im Regen leuchtet und keiner schlafen will',
    artist: 'Kollektiv Hafenlicht',
    bpm: 128,
  },
] as const;

export const DEMO_REQUESTS: OverlayEvent = {
  t: 'sr',
  connected: true,
  open: true,
  cmd: '!sr',
  now_by: 'pixelfuchs',
  now_title: null,
  next: [
    { title: 'Sommer auf Kassette', artist: 'Juno Blau', viewer: 'lara_live' },
    { title: 'Neonmeer', artist: 'Tag & Nacht', viewer: 'bassbiber' },
  ],
};

let index = 0;
let startedAt = performance.now();

/** For how long the demo song has played, without ever starting over. */
export const demoTime = () => performance.now() - startedAt;

export const isDemoDue = () => options.preview && !(overlay.real?.title && overlay.real.playing);

export function demoRecord(): Song {
  const song = SONGS[index % SONGS.length];
  const next = SONGS[(index + 1) % SONGS.length];
  return {
    ...song,
    art_url: null,
    next_title: next?.title ?? null,
    next_artist: next?.artist ?? null,
    playing: true,
    duration_ms: LENGTH,
    position_ms: demoTime() % LENGTH,
  };
}

export function startNextDemo(): void {
  index++;
  startedAt = performance.now();
}
