/** Connects the interface for the lights from the studio. */
import type { LightInterface, LightShow } from '../../../facades/lights';
import { output } from '../../light-show/lamp-output';
import { studio } from '../light-studio-state';
import { draw } from '../light-studio-window';

/** They take each frame's address from the settings. */
export const NETWORK: readonly LightInterface[] = ['artnet', 'sacn'];

let newest = 0;

/** Ends what is connected or being connected first: the user's last word counts. */
export async function connectAnew(
  type: LightInterface,
  choose?: Parameters<LightShow['connect']>[2],
): Promise<void> {
  const { status } = output;
  // Lamps that are reached already would only blink.
  if (NETWORK.includes(type) && status.connected && status.type === type) return;
  const mine = ++newest;
  void output.disconnect();
  await output.connect(type, null, choose);
  // Elsewhere the user may be typing by now.
  if (mine === newest && studio.tab === 'conn') draw();
}
