/** The cameras and audio inputs that the user can choose from. */
import { tellManager } from '../manager-events';
import { manager } from '../manager-state';

/** Windows lists its own choice a second and a third time under these ids. */
const ALIASES = ['', 'default', 'communications'];

export async function listDevices(): Promise<void> {
  try {
    const found = await navigator.mediaDevices.enumerateDevices();
    manager.devices = {
      cams: found.filter(({ kind, deviceId }) => kind === 'videoinput' && deviceId !== ''),
      mics: found.filter(({ kind, deviceId }) => kind === 'audioinput' && !ALIASES.includes(deviceId)),
    };
  } catch {
    // The lists stay as they were.
  }
  tellManager('devices');
}
