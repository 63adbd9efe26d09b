/** Tells below the user's name which version of the program this is. */
import { byId } from '../core/elements';
import { tf } from '../core/text';

export async function startVersionLabel(): Promise<void> {
  const version = await window.DesktopBridge?.getAppVersion();
  if (version) byId('sidebarVersion').textContent = tf('Version {0}', version);
}
