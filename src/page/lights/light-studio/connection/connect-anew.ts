/** Connects the interface for the lights from the studio. */
import type { LightInterface, LightShow } from '../../../facades/lights';
import { lights, studio } from '../light-studio-state';
import { draw } from '../light-studio-window';

let newest = 0;

/** Ends what is connected or being connected first: the user's last word counts. */
export async function connectAnew(
  type: LightInterface,
  choose?: Parameters<LightShow['connect']>[2],
): Promise<void> {
  const mine = ++newest;
  const { cfg, disconnect, connect } = lights();
  void disconnect();
  // There, universes are counted from one.
  const lacksUniverse = type === 'sacn' && !(cfg.iface.universe > 0);
  await connect(type, lacksUniverse ? { universe: 1 } : null, choose);
  // Elsewhere the user may be typing by now.
  if (mine === newest && studio.tab === 'conn') draw();
}
