/** The pages draw their own window buttons; each acts on the window that it stands in. */
import { hear } from '../page-bridge';
import { getMainWindow } from './main-window';

export function connectWindowButtons(): void {
  hear('minimizeWindow', (_, sender) => (sender ?? getMainWindow())?.minimize());
  hear('closeWindow', (_, sender) => (sender ?? getMainWindow())?.close());
  hear('toggleMaximizeWindow', (_, sender) => {
    const window = sender ?? getMainWindow();
    if (window?.isMaximized()) window.unmaximize();
    else window?.maximize();
  });
}
