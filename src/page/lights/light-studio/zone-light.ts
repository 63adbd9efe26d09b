/** Shows on the real lamps where the zone lies that is edited. */
import type { Fixture } from '../../facades/lights';
import { drawPane } from './light-studio-window';
import { lights, studio } from './studio-state';

/** How long a zone shows after the wheel or a key has changed it, in milliseconds. */
const LINGER = 900;

let timer = 0;

/** Has the selected head or `all` stand in the middle of their zones, or `sweep` along their edges. */
export function lightZone({ id }: Fixture, { sweep = false, all = false } = {}): void {
  clearTimeout(timer);
  lights().manual.zone = { id, hi: studio.zSel, all, sweep };
}

/** Leaves the lamps to the show again, or to the tracing that is switched on. */
export function restZone(fixture: Fixture): void {
  clearTimeout(timer);
  if (studio.zSweep) lightZone(fixture, { sweep: true });
  else lights().manual.zone = null;
}

export function restZoneSoon(fixture: Fixture): void {
  clearTimeout(timer);
  timer = window.setTimeout(() => {
    restZone(fixture);
    drawPane();
  }, LINGER);
}

/** Values that are set by hand would hold the fixture still while its direction is to be seen. */
export function endHandTest(): void {
  lights().manual.test = null;
  studio.testing = false;
}
