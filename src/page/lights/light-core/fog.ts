import type { LightRig } from './rig';

/** Lets the fog machines run for as long as the user wants a burst to last. */
export function startFog({ fog, settings }: LightRig, now: number): void {
  fog.until = now + (settings.fogLen || 2.5);
  fog.last = now;
}
