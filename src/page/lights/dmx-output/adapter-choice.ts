/** Finds the adapter for the lights. The main process offers what is plugged in, and the page picks from it. */
import type { SerialPortEntry, UsbDeviceEntry } from '../../../shared/records';
import { t } from '../../core/text';
import type { LightSettings, LightShow } from '../../facades/lights';

export type ChoosePort = NonNullable<Parameters<LightShow['connect']>[2]>;

/** In milliseconds. */
const LONGEST_WAIT_FOR_LIST = 4000;

const notFound = () => new Error(t('USB-Adapter nicht gefunden – bitte neu verbinden'));

/** The maker of the chips in most adapters; the platform gives ids as decimal or hexadecimal numbers. */
const isFtdi = ({ vendorId }: SerialPortEntry): boolean =>
  ['1027', '0403', '403', '0x0403'].includes(vendorId.toLowerCase());

let hearPorts: ((ports: readonly SerialPortEntry[]) => void) | null = null;

/** `onPorts` hears of offers that nobody has asked for. */
export function listenForPorts(onPorts: (ports: readonly SerialPortEntry[]) => void): void {
  window.DesktopBridge?.onLichtSerialPorts((ports) => (hearPorts ?? onPorts)(ports));
}

function nextPorts(): Promise<readonly SerialPortEntry[] | null> {
  return new Promise<readonly SerialPortEntry[] | null>((resolve) => {
    hearPorts = resolve;
    setTimeout(resolve, LONGEST_WAIT_FOR_LIST, null);
  }).finally(() => {
    hearPorts = null;
  });
}

/** The only port that looks like an adapter, or the one that the user picks; those that do look so come first. */
async function pickPort(ports: readonly SerialPortEntry[], choose: ChoosePort): Promise<string> {
  const entries = ports.map((port) => ({ ...port, rec: isFtdi(port) }));
  const likely = entries.filter(({ rec }) => rec);
  if (likely.length === 1 && likely[0]) return likely[0].id;
  return choose([...likely, ...entries.filter(({ rec }) => !rec)]);
}

/** Asks for a port; `signal` ends that. */
export async function requestPort(choose: ChoosePort, signal: AbortSignal): Promise<SerialPort> {
  const answer = (id: string) => window.DesktopBridge?.lichtSerialChoose(id);
  signal.addEventListener('abort', () => answer(''));
  const request = navigator.serial.requestPort();
  // A request that fails, or that a browser answers by itself, ends the waiting.
  const ports = await Promise.race([nextPorts(), request.then(() => null)]);
  if (ports && !signal.aborted)
    answer((await Promise.race([pickPort(ports, choose), request.then(() => '')])) || '');
  else answer('');
  return request;
}

/** The port that was used last, or the only one that was ever chosen. */
export async function knownPort({ portInfo }: LightSettings['iface']): Promise<SerialPort> {
  const ports = await navigator.serial.getPorts();
  const last = ports.find((port) => {
    const { usbVendorId, usbProductId } = port.getInfo();
    return usbVendorId === portInfo?.usbVendorId && usbProductId === portInfo?.usbProductId;
  });
  const port = last ?? (ports.length === 1 ? ports[0] : undefined);
  if (!port) throw notFound();
  return port;
}

export interface UsbModel {
  vendorId: number;
  productId?: number;
}

const isModel = ({ vendorId, productId }: UsbModel, device: UsbDeviceEntry | USBDevice): boolean =>
  device.vendorId === vendorId && (productId === undefined || device.productId === productId);

/** What is being asked for: the user isn't bothered, since only one model fits. */
let wanted: UsbModel | null = null;

export function listenForDevices(): void {
  window.DesktopBridge?.onLichtUsbDevices((devices) => {
    const device = devices.find((candidate) => wanted && isModel(wanted, candidate));
    window.DesktopBridge?.lichtUsbChoose(device?.id ?? '');
  });
}

/** A device that was chosen before, or else, if the user has asked for it, one that is plugged in. */
export async function findUsbDevice(model: UsbModel, mayRequest: boolean): Promise<USBDevice> {
  const known = (await navigator.usb.getDevices()).find((device) => isModel(model, device));
  if (known) return known;
  if (!mayRequest) throw notFound();
  wanted = model;
  return navigator.usb.requestDevice({ filters: [model] });
}
