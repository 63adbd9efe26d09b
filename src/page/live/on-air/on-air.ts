/** Live DJs, their profiles and recordings: who is on air, and watching them. */
import { addTab } from '../../frame/views/views';
import { startManagerSwitch } from './manager-switch';
import { onAirIcon } from './on-air-parts';
import { stopWithPage } from './own-broadcast';

export function startOnAir(): void {
  addTab('onair', 'On Air', onAirIcon, 44);
  startManagerSwitch(() => {});
  stopWithPage();
}
