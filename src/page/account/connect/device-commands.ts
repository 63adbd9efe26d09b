/** What this device asks of others. */
import { page } from '../../core/page';
import { RequestFailed } from '../../core/request';
import { t } from '../../core/text';
import type { ConnectDevice, ConnectState } from '../../facades/account';
import { inOrder } from './command-order';
import { connect } from './connect-state';
import { echoSend } from './echo-actions';
import { leaveEcho } from './echo-state';
import { askDevicesSoon } from './heartbeat';
import { loadData } from './queue-excerpt';

const LONGEST_REQUEST = 10_000;

async function post(device: ConnectDevice, type: string, data: object): Promise<boolean> {
  const json = { target_device_id: device.device_id, type, data, from_device_id: connect.deviceId };
  const request = { json, timeLimit: LONGEST_REQUEST };
  try {
    const { ok, error } = await page.request('/api/connect/command', request);
    if (!ok) page.showToast(error ?? t('Gerät hat nicht reagiert'));
    askDevicesSoon();
    return ok;
  } catch (failure) {
    if (!(failure instanceof RequestFailed)) throw failure;
    page.showToast(t('Gerät hat nicht reagiert'));
    return false;
  }
}

/** Says later whether the command was taken; if not, the user knows by then. */
const sendTo = (device: ConnectDevice, type: string, data: object = {}): Promise<boolean> =>
  device.echo
    ? echoSend(device, type, data as Readonly<Record<string, unknown>>)
    : inOrder(device.device_id, () => post(device, type, data));

/** Asks it of the steered device. */
export function send(type: string, data?: object): void {
  if (!connect.controlling) return;
  connect.lastCmdAt = Date.now();
  void sendTo(connect.controlling, type, data);
}

/** Has a device go on with this music. */
export const playOn = (device: ConnectDevice, music: ConnectState) => sendTo(device, 'load', loadData(music));

/** Has a device give its music up. */
export function stopOn(device: ConnectDevice): void {
  if (device.echo) leaveEcho();
  void sendTo(device, device.echo ? 'stop' : 'pause');
}
