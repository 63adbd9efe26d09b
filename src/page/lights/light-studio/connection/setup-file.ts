/** The whole setup of the lights as a file, to keep it or to take it to another PC. */
import { assign } from '../../../../shared/assign';
import { page } from '../../../core/page';
import { t } from '../../../core/text';
import { chooseFile } from '../../../ui/controls/choose-file';
import { output } from '../../light-show/lamp-output';
import { importSetup } from '../../light-show/light-show';
import { startExt } from '../../light-show/outside-sound';
import { exportConfig, rig } from '../../light-show/show-rig';
import { studio } from '../light-studio-state';
import { draw, drawPane, endTrials } from '../light-studio-window';
import { allowStrobe } from '../show/show-options';
import { connectAnew } from './connect-anew';

export function saveSetup(): void {
  const address = URL.createObjectURL(new Blob([exportConfig()], { type: 'application/json' }));
  assign(document.createElement('a'), { href: address, download: 'kavoron_lichtshow.json' }).click();
  // The download has to begin first.
  setTimeout(() => URL.revokeObjectURL(address), 10_000);
}

async function loadSetup(file: File): Promise<void> {
  const isConnected = output.status.connected;
  let wouldStrobe: boolean;
  try {
    wouldStrobe = importSetup(await file.text());
  } catch {
    return void page.showAlert(t('Die Datei passt nicht.'));
  }
  endTrials();
  assign(studio, { editing: null, selId: null });
  draw();
  // What is heard and what is connected still belong to the setup before.
  void startExt();
  const { on, iface } = rig.settings;
  // One that lacked only a valid address counts as connected since the settings have another.
  if (isConnected || output.status.connected || on) void connectAnew(iface.type);
  if (wouldStrobe && (await allowStrobe())) drawPane();
}

export const chooseSetup = (): void => chooseFile('.json', loadSetup);
