/** What this device asks of others. */
import { page } from '../../core/page';
import { type ReplyRecord, requestQuietly } from '../../core/request';
import { t } from '../../core/text';
import type { ConnectDevice, ConnectState } from '../../facades/account';
import { commandOutcome, inOrder, type Outcome } from './command-order';
import { connect } from './connect-state';
import { echoSend } from './echo/echo-actions';
import { leaveEcho } from './echo/echo-state';
import { askDevicesSoon } from './heartbeat';
import { loadData } from './queue-excerpt';

const LONGEST_REQUEST = 10_000;

function post(device: ConnectDevice, type: string, data: object): Promise<ReplyRecord> {
  const json = { target_device_id: device.device_id, type, data, from_device_id: connect.deviceId };
  return requestQuietly('/api/connect/command', { json, timeLimit: LONGEST_REQUEST });
}

async function command(device: ConnectDevice, type: string, data: object): Promise<Outcome> {
  const reply = await post(device, type, data);
  if (!reply.ok) page.showToast(reply.error ?? t('Gerät hat nicht reagiert'));
  if (!reply.unanswered) askDevicesSoon();
  return commandOutcome(reply);
}

/** Says later what became of the command; if it wasn't taken, the user knows by then. */
const sendTo = (device: ConnectDevice, type: string, data: object = {}): Promise<Outcome> =>
  device.echo
    ? echoSend(device, type, data as Readonly<Record<string, unknown>>)
    : inOrder(device.device_id, () => command(device, type, data));

/** Asks it of the steered device. */
export async function send(type: string, data?: object): Promise<Outcome | undefined> {
  if (!connect.controlling) return undefined;
  connect.lastCmdAt = Date.now();
  return sendTo(connect.controlling, type, data);
}

/** Has a device go on with this music. */
export const playOn = (device: ConnectDevice, music: ConnectState) => sendTo(device, 'load', loadData(music));

/** Has a device give its music up. */
export function stopOn(device: ConnectDevice): void {
  if (device.echo) leaveEcho();
  void sendTo(device, device.echo ? 'stop' : 'pause');
}

/** Keeps a device that seems to be gone from beginning with its music later, should it wake up. */
export const callOff = (device: ConnectDevice) =>
  void inOrder(device.device_id, () => post(device, 'pause', {}));
