/** Whether OpenRGB is connected, and what it has; a connection that broke comes back by itself. */
import { assign } from '../../../shared/assign';
import { t } from '../../core/text';
import type { PcLights } from '../../facades/lights';
import { settings } from './rgb-settings';

/** Milliseconds from a failure to the next try. */
const RETRY_PACE = 10_000;
const REFUSED = 'OpenRGB antwortet nicht – läuft es, und ist der SDK-Server gestartet?';
const FAILED = 'Keine Verbindung zu OpenRGB';

type Status = PcLights['state'];

export const status: Status = { orgb: 'off', orgbErr: '', devices: [], sent: 0 };

const listeners: (() => void)[] = [];
/** Counts the tries: what is no longer wanted counts as one too. */
let newest = 0;
let tried = '';
let changedAt = 0;
let isBroken = false;

export function onStatusChange(listener: () => void): void {
  listeners.push(listener);
}

function set(orgb: Status['orgb'], devices: Status['devices'] = [], error = ''): void {
  assign(status, { orgb, devices, orgbErr: error && t(error) });
  changedAt = performance.now();
  for (const listener of listeners) listener();
}

export async function connectOrgb(): Promise<void> {
  const bridge = window.DesktopBridge;
  if (!bridge) return set('err', [], 'Geht nur in der Windows-App');
  const { host, port } = settings.orgb;
  const address = `${host} ${port}`;
  // What is tried in vain doesn't keep the user from correcting it.
  if (status.orgb === 'wait' && address === tried) return;
  tried = address;
  const mine = ++newest;
  isBroken = false;
  set('wait');
  const answer = await bridge.rgbOrgbConnect({ host, port }).catch(() => null);
  if (mine !== newest) return;
  if (answer?.ok && !isBroken) set('ok', answer.devices);
  else set('err', [], answer?.error === 'ECONNREFUSED' ? REFUSED : FAILED);
}

export function closeOrgb(): void {
  newest++;
  window.DesktopBridge?.rgbOrgbClose();
  set('off');
}

/** For each step while the lights are on: looks now and then whether OpenRGB is there. */
export function retryOrgb(): void {
  const isDue = performance.now() - changedAt > RETRY_PACE;
  if (settings.orgb.on && status.orgb === 'err' && isDue) void connectOrgb();
}

export function watchOrgb(): void {
  window.DesktopBridge?.onRgbOrgbLost(() => {
    // The news may overtake the answer that the connection stands.
    isBroken = true;
    if (status.orgb !== 'ok') return;
    set('err', [], FAILED);
  });
}
