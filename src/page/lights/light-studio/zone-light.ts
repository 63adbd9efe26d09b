/** Shows on the real lamps where the zone lies that is edited. */
import type { Fixture } from '../../facades/lights';
import { drawPane } from './light-studio-window';
import { lights, studio } from './studio-state';

/** How long a zone shows after the wheel or a key has changed it, in milliseconds. */
const LINGER = 900;

let timer = 0;
/** Whether the pane still offers a hand test that has ended. */
let isPaneStale = false;

/** Has the selected head or `all` stand in the middle of their zones, or `sweep` along their edges. */
export function lightZone({ id }: Fixture, { sweep = false, all = false } = {}): void {
  clearTimeout(timer);
  if (studio.testing) {
    // Its values would hold the fixture still.
    lights().manual.test = null;
    studio.testing = false;
    isPaneStale = true;
  }
  lights().manual.zone = { id, hi: studio.zSel, all, sweep };
}

/** Leaves the lamps to the show again, or to the tracing that is switched on. */
export function restZone(fixture: Fixture): void {
  clearTimeout(timer);
  if (studio.zSweep) lightZone(fixture, { sweep: true });
  else lights().manual.zone = null;
  if (!isPaneStale) return;
  isPaneStale = false;
  drawPane();
}

export function restZoneSoon(fixture: Fixture): void {
  clearTimeout(timer);
  timer = window.setTimeout(() => restZone(fixture), LINGER);
}

/** Leaves the lamps to the show for good, and begins with the first head the next time. */
export function endZones(): void {
  clearTimeout(timer);
  Object.assign(studio, { zSel: 0, zSweep: false });
  lights().manual.zone = null;
}
