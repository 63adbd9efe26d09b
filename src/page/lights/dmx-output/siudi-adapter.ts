/**
 * Talks to SIUDI interfaces. What they take differs between the models and is written down nowhere, so everything that
 * is learnt about one goes into a report, which the user can send in.
 */
import { wait } from '../../../shared/wait';
import { t } from '../../core/text';
import type { LightSettings, SiudiProbeResult } from '../../facades/lights';
import { CHANNELS, openInTime, within } from './dmx-driver';

export const SIUDI = { vendorId: 0x6244 };

const USUAL_ENDPOINT = 2;
const HID_CLASS = 3;
/** In milliseconds. */
const LONGEST_ANSWER = 1000;
/** "Who are you?" */
export const DEVICE_INFO = 0x3f;

/** How a frame is put: its values alone, after a start code, or in portions of 64. */
export const FORMATS = ['raw', 'sc', 'c64'] as const;
export type SiudiFormat = (typeof FORMATS)[number];
const PORTION = 64;

export interface SiudiReport {
  time: string;
  name: string;
  maker: string;
  vid: string;
  pid: string;
  version: string;
  usbClass: number;
  steps: string[];
  frames: number;
  short: number;
  interfaces: object[];
  info?: string;
  lastError?: string;
  error?: string;
  probe?: SiudiProbeResult | null;
}

export interface SiudiAdapter {
  readonly device: USBDevice;
  readonly claimed: USBInterface;
  endpoint: number;
  format: SiudiFormat;
}

const id = (value: number) => `0x${value.toString(16).padStart(4, '0')}`;
export const hexText = (data: DataView | undefined): string =>
  Array.from({ length: data?.byteLength ?? 0 }, (_, index) =>
    data?.getUint8(index).toString(16).padStart(2, '0'),
  ).join(' ');

const nameOf = (failure: unknown): [name: string, message: string] =>
  failure instanceof Error ? [failure.name, failure.message] : ['Error', String(failure)];
export const failureName = (failure: unknown): string => nameOf(failure)[0];
export const failureText = (failure: unknown): string => nameOf(failure).join(': ');

export const newReport = (device: USBDevice): SiudiReport => ({
  time: new Date().toISOString(),
  name: device.productName ?? '',
  maker: device.manufacturerName ?? '',
  vid: id(device.vendorId),
  pid: id(device.productId),
  version: [device.deviceVersionMajor, device.deviceVersionMinor, device.deviceVersionSubminor].join('.'),
  usbClass: device.deviceClass,
  steps: [],
  frames: 0,
  short: 0,
  interfaces: [],
});

const describeInterface = ({ interfaceNumber, alternate }: USBInterface): object => ({
  nr: interfaceNumber,
  cls: alternate.interfaceClass,
  sub: alternate.interfaceSubclass,
  proto: alternate.interfaceProtocol,
  endpoints: alternate.endpoints.map(({ direction, endpointNumber, type, packetSize }) =>
    [direction, endpointNumber, type, packetSize].join(' '),
  ),
});

const bulkOut = ({ alternate }: USBInterface): number[] =>
  alternate.endpoints
    .filter(({ direction, type }) => direction === 'out' && type === 'bulk')
    .map(({ endpointNumber }) => endpointNumber);

export const isTimeout = (failure: unknown): boolean => failureName(failure) === 'TimeoutError';

/** Asks the device something that changes nothing in it. */
export const ask = (device: USBDevice, request: number, index: number): Promise<USBInTransferResult> =>
  device.controlTransferIn({ requestType: 'vendor', recipient: 'device', request, value: 0, index }, 64);

export async function clearHalt({ device, endpoint }: SiudiAdapter): Promise<void> {
  await within(LONGEST_ANSWER, device.clearHalt('out', endpoint));
}

async function claimInterface(device: USBDevice, report: SiudiReport): Promise<USBInterface> {
  await device.open();
  report.steps.push('open ok');
  if (!device.configuration) {
    await device.selectConfiguration(1);
    report.steps.push('config 1');
  }
  const interfaces = device.configuration?.interfaces ?? [];
  report.interfaces = interfaces.map(describeInterface);
  const chosen = interfaces.find((candidate) => bulkOut(candidate).length > 0) ?? interfaces[0];
  if (!chosen) throw new Error(t('Der Adapter meldet keine Schnittstelle'));
  if (chosen.alternate.interfaceClass === HID_CLASS) {
    throw new Error(
      t(
        'Der Adapter meldet sich als HID-Gerät – so kann Kavoron ihn noch nicht ansteuern. Bitte „Diagnose kopieren“ und schicken.',
      ),
    );
  }
  await device.claimInterface(chosen.interfaceNumber);
  report.steps.push(`claim ${chosen.interfaceNumber}`);
  return chosen;
}

/** Gets a device ready to take frames in the way that was found for it, or in the usual one. */
export async function openAdapter(
  device: USBDevice,
  { siudiEp = USUAL_ENDPOINT, siudiFmt }: LightSettings['iface'],
  report: SiudiReport,
): Promise<SiudiAdapter> {
  const claimed = await openInTime(claimInterface(device, report), () => device.close());
  const endpoints = bulkOut(claimed);
  const endpoint = endpoints.includes(siudiEp) ? siudiEp : (endpoints[0] ?? USUAL_ENDPOINT);
  const format = FORMATS.find((known) => known === siudiFmt) ?? 'raw';
  const adapter = { device, claimed, endpoint, format };
  report.steps.push(`endpoint out ${endpoint}`);
  report.info = await within(LONGEST_ANSWER, ask(device, DEVICE_INFO, 1)).then(
    ({ status, data }) => `${status} ${hexText(data)}`,
    (failure) => `Fehler: ${nameOf(failure).join(' ')}`,
  );
  report.steps.push(
    await clearHalt(adapter).then(
      () => 'clearHalt ok',
      (failure) => `clearHalt: ${nameOf(failure)[1]}`,
    ),
  );
  await wait(30);
  return adapter;
}

function portions(frame: Uint8Array, format: SiudiFormat): Uint8Array<ArrayBuffer>[] {
  if (format === 'sc') return [Uint8Array.of(0, ...frame)];
  if (format === 'raw') return [frame.slice()];
  return Array.from({ length: CHANNELS / PORTION }, (_, index) =>
    frame.slice(index * PORTION, (index + 1) * PORTION),
  );
}

/** Answers how many bytes the adapter took. */
export async function sendFrame(
  { device, endpoint, format }: SiudiAdapter,
  frame: Uint8Array,
): Promise<number> {
  let written = 0;
  for (const portion of portions(frame, format)) {
    const { status, bytesWritten } = await device.transferOut(endpoint, portion);
    // A refusal doesn't fail by itself.
    if (status !== 'ok') throw new DOMException('The adapter has refused the data.', status);
    written += bytesWritten;
  }
  return written;
}
