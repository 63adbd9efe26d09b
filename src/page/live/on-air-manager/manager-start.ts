/** Loads the On Air Manager when its view is called up: only DJs need it. */
import { whenLoaded } from '../../core/started';
import { byId } from '../../ui/markup/elements';
import { isManagerOn } from '../on-air/on-air-tabs';
import { cfg } from './manager-settings';

export function startOnAirManager(): void {
  byId('view-onairmgr').addEventListener('shown', async () => {
    const { openManager } = await import('./on-air-manager');
    await openManager();
  });
  // OBS sends without the manager, but viewers want to know the song.
  whenLoaded(async () => {
    if (!isManagerOn() || cfg.mode !== 'obs') return;
    const { startObsWatch } = await import('./obs/obs-status');
    startObsWatch();
  });
}
