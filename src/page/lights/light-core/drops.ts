import type { LightRig } from './rig';

export function startDrop({ music, emit }: LightRig, now: number): void {
  music.drop = 1;
  music.lastDropT = now;
  emit('drop');
}

/** A drop fades within a bar. */
export function fadeDrop({ music }: LightRig, dt: number): void {
  music.drop = Math.max(0, music.drop - dt / Math.max(0.8, 4 * beatLengthOf(music.bpm)));
}

/** In seconds; the slowest music has a beat a second. */
export const beatLengthOf = (bpm: number): number => 60 / Math.max(60, bpm || 120);
