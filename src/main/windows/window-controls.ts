/** What pages do with the windows. They draw the window buttons themselves; each acts on the window it stands in. */
import { hear } from '../page-bridge';
import { getEqualizerWindow, openEqualizerWindow } from './equalizer-window';
import { getMainWindow } from './main-window';
import { enterMiniPlayer, exitMiniPlayer, getMiniWindow } from './mini-window';
import { bringForward } from './page-window';

export function startWindowControls(): void {
  hear('minimizeWindow', (_, sender) => (sender ?? getMainWindow())?.minimize());
  hear('closeWindow', (_, sender) => (sender ?? getMainWindow())?.close());
  hear('toggleMaximizeWindow', (_, sender) => {
    const window = sender ?? getMainWindow();
    if (window?.isMaximized()) window.unmaximize();
    else window?.maximize();
  });

  hear('bringForward', (_, sender) => bringForward(sender));

  hear('enterMiniPlayer', enterMiniPlayer);
  hear('exitMiniPlayer', exitMiniPlayer);
  hear('minimizeMiniWindow', () => getMiniWindow()?.minimize());

  hear('openEqualizerWindow', openEqualizerWindow);
  hear('closeEqualizerWindow', () => getEqualizerWindow()?.close());
}
