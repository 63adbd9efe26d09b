/** Tells below the user's name which version of the program this is. */

import { tf } from '../../core/text';
import { byId } from '../../ui/markup/elements';

export async function startVersionLabel(): Promise<void> {
  const version = await window.DesktopBridge?.getAppVersion();
  if (version) byId('sidebarVersion').textContent = tf('Version {0}', version);
}
