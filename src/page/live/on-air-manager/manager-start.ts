/** Loads the On Air Manager when its view is called up: only DJs need it. */
import { byId } from '../../ui/markup/elements';

export function startOnAirManager(): void {
  byId('view-onairmgr').addEventListener('shown', async () => {
    const { openManager } = await import('./on-air-manager');
    await openManager();
  });
}
