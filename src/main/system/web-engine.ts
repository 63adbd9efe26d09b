/** What the web engine must know before it starts. */
import { app, protocol } from 'electron';
import { settings } from '../main-settings';

export function configureWebEngine(): void {
  // Drawing on the graphics card is forced, also on cards of the engine's list of bad drivers.
  if (settings.safeGraphics !== '1') {
    for (const name of ['enable-gpu-rasterization', 'enable-zero-copy', 'ignore-gpu-blocklist']) {
      app.commandLine.appendSwitch(name);
    }
  }
  // Music goes on in hidden and minimised windows.
  app.commandLine.appendSwitch('disable-renderer-backgrounding');
  // The engine would take the media keys for itself, and steer a page's sound past the queue.
  app.commandLine.appendSwitch('disable-features', 'HardwareMediaKeyHandling');

  // The engine would write what pages store rarely, and a crash take the last minute's changes along.
  app.commandLine.appendSwitch('enable-aggressive-domstorage-flushing');

  protocol.registerSchemesAsPrivileged([
    {
      scheme: 'kavoron-media',
      privileges: {
        standard: true,
        secure: true,
        stream: true,
        supportFetchAPI: true,
        corsEnabled: true,
        bypassCSP: true,
      },
    },
  ]);
}
