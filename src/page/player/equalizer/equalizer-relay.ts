/**
 * Reaches the equalizer of the window that plays. The equalizer's own window has no sound: it sends its commands to the
 * main window and asks that for the state.
 */
import type { EqCommand, EqualizerInfo } from '../../../shared/records';
import { API } from '../../core/page';
import type { ReplyRecord } from '../../core/request';
import { IS_EQ_WINDOW } from '../../core/windows';

async function carryOut(command: EqCommand): Promise<void> {
  switch (command.type) {
    case 'band':
      await API.setEqualizerBand(command.band, command.level);
      break;
    case 'preamp':
      await API.setEqualizerPreamp?.(command.level);
      break;
    case 'enabled':
      await API.setEqualizerEnabled?.(command.enabled);
      break;
    case 'values':
      if (API.setEqualizerValues) await API.setEqualizerValues(command.preamp, command.bands);
      // The Android app's equalizer takes one band at a time.
      else await Promise.all(command.bands.map((level, band) => API.setEqualizerBand(band, level)));
  }
}

export function sendToEqualizer(command: EqCommand): void {
  if (IS_EQ_WINDOW) window.DesktopBridge?.sendEqCommand(command);
  else void carryOut(command);
}

const PATIENCE = 3000;

function requestEqStateFromMainWindow(): Promise<EqualizerInfo | (ReplyRecord & { ok: false })> {
  return new Promise((resolve) => {
    const timeout = setTimeout(resolve, PATIENCE, { ok: false, error: 'Zeitüberschreitung' });
    window.DesktopBridge?.onEqStateResponse((info) => {
      clearTimeout(timeout);
      resolve(info);
    });
    window.DesktopBridge?.requestEqState();
  });
}

export const askEqualizer = () => (IS_EQ_WINDOW ? requestEqStateFromMainWindow() : API.equalizerInfo());

/** The main window's side. */
export function startEqualizerRelay(): void {
  const bridge = window.DesktopBridge;
  bridge?.onEqCommand((command) => void carryOut(command));
  bridge?.onEqStateRequest(async () => bridge.sendEqStateResponse(await API.equalizerInfo()));
}
