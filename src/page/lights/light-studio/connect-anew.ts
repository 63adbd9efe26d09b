/** Connects the interface for the lights from the studio. */
import type { LightShow } from '../../facades/lights';
import { draw } from './light-studio-window';
import { lights, studio } from './studio-state';

let newest = 0;

/** Ends what is connected or being connected first: the user's last word counts. */
export async function connectAnew(
  ...[type, options, choose]: Parameters<LightShow['connect']>
): Promise<void> {
  const mine = ++newest;
  void lights().disconnect();
  await lights().connect(type, options, choose);
  // Elsewhere the user may be typing by now.
  if (mine === newest && studio.tab === 'conn') draw();
}
