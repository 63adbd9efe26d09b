/** The tabs of On Air and of its manager, which are there from the first picture on; later modules fill their views. */
import { readText, writeText } from '../../core/storage';
import { addEarlyTab } from '../../frame/views/views';
import { broadcastIcon } from '../../ui/markup/icons';
import { icon } from '../../ui/markup/markup';

const KEY = 'kavoron_onair_manager';

export const managerIcon = icon(
  '<rect x="3" y="4.5" width="18" height="12" rx="2.2"/><path d="M9 20h6M12 16.5V20"/><circle fill="currentColor" stroke="none" cx="12" cy="10.5" r="2.6"/>',
);

export const ON_AIR = ['onair', 'On Air', broadcastIcon, 44] as const;
export const MANAGER = ['onairmgr', 'On Air Manager', managerIcon, 46] as const;

/** Whether the user wants to go live, and not only to watch. */
export const isManagerOn = (): boolean => readText(KEY) === '1';

export function keepManagerOn(on: boolean): void {
  writeText(KEY, on ? '1' : '0');
}

export function startOnAirTabs(): void {
  addEarlyTab(...ON_AIR);
  addEarlyTab(...MANAGER).hidden = !isManagerOn();
}
