/** The whole setup of the lights as a file, to keep it or to take it to another PC. */
import { page } from '../../../core/page';
import { t } from '../../../core/text';
import { chooseFile } from '../../../ui/controls/choose-file';
import { lights, studio } from '../light-studio-state';
import { draw, endTrials } from '../light-studio-window';
import { connectAnew } from './connect-anew';

export function saveSetup(): void {
  const address = URL.createObjectURL(new Blob([lights().exportConfig()], { type: 'application/json' }));
  Object.assign(document.createElement('a'), { href: address, download: 'kavoron_lichtshow.json' }).click();
  // The download has to begin first.
  setTimeout(() => URL.revokeObjectURL(address), 10_000);
}

async function loadSetup(file: File): Promise<void> {
  const isConnected = lights().status.connected;
  try {
    lights().importConfig(await file.text());
  } catch {
    return void page.showAlert(t('Die Datei passt nicht.'));
  }
  endTrials();
  Object.assign(studio, { editing: null, selId: null });
  draw();
  // What is heard and what is connected still belong to the setup before.
  const { cfg, startExt } = lights();
  void startExt();
  if (isConnected || cfg.on) await connectAnew(cfg.iface.type);
}

export const chooseSetup = (): void => chooseFile('.json', loadSetup);
