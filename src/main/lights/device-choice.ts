/**
 * Which serial ports and USB devices pages may use. The page picks from those that are there, in place of the browser's
 * own list; what was picked once stays allowed, and nothing else ever is.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { app, session } from 'electron';
import { hear, safeSend } from '../page-bridge';
import { isMainPage } from '../pages';
import { createLatestFile } from '../system/latest-file';
import { getMainWindow } from '../windows/main-window';

type Kind = 'serial' | 'usb';

/** What devices are recognised by when they are plugged in again, such as "usb 5824:1500:7". */
let chosen = new Set<string>();
const chosenFile = () => join(app.getPath('userData'), 'light-devices.json');
const store = createLatestFile(chosenFile);

/**
 * What a device is recognised by, the surest mark first. The platform tells less of it when it asks whether the device
 * is allowed than when it is chosen, and under other names: so all marks are kept, and the surest known one decides.
 */
function marksOf(kind: Kind, device: object): string[] {
  const read = (...names: string[]): string => {
    const value = Object.entries(device).find(([name, content]) => names.includes(name) && content)?.[1];
    return value === undefined ? '' : String(value);
  };
  const instance = read('deviceInstanceId', 'device_instance_id');
  const vendor = read('vendorId', 'vendor_id');
  const model =
    vendor && `${vendor}:${read('productId', 'product_id')}:${read('serialNumber', 'serial_number')}`;
  const name = read('displayName', 'name') || read('portName');
  return [instance, model, name].filter(Boolean).map((mark) => `${kind} ${mark}`);
}

function remember(kind: Kind, device: object): void {
  for (const mark of marksOf(kind, device)) chosen.add(mark);
  void store(JSON.stringify([...chosen]));
}

function isChosen(kind: Kind, device: object): boolean {
  const [best] = marksOf(kind, device);
  return best !== undefined && chosen.has(best);
}

function readChosen(): Set<string> {
  try {
    const marks: unknown = JSON.parse(readFileSync(chosenFile(), 'utf8'));
    return new Set(Array.isArray(marks) ? marks.map(String) : []);
  } catch {
    return new Set();
  }
}

/** Hands the page what a request may choose from, and the request what the page answers; one at a time. */
function createChoice<Device extends object>(kind: Kind, idOf: (device: Device) => string) {
  let finish: ((id: string) => void) | undefined;
  const choose = (id: string): void => {
    const waiting = finish;
    finish = undefined;
    waiting?.(id);
  };
  const offer = (page: string, devices: readonly Device[], answer: (id: string) => void): boolean => {
    choose('');
    if (!isMainPage(page)) {
      answer('');
      return false;
    }
    finish = (id) => {
      const device = devices.find((candidate) => idOf(candidate) === id);
      if (device) remember(kind, device);
      answer(device ? id : '');
    };
    return true;
  };
  return { choose, offer };
}

export function startDeviceChoice(): void {
  chosen = readChosen();
  const { defaultSession } = session;

  const ports = createChoice<Electron.SerialPort>('serial', ({ portId }) => portId);
  hear('lichtSerialChoose', ([id]) => ports.choose(String(id ?? '')));
  defaultSession.on('select-serial-port', (event, list, contents, answer) => {
    event.preventDefault();
    if (!ports.offer(contents.getURL(), list, answer)) return;
    const entries = list.map(({ portId, portName, displayName, vendorId, productId }) => ({
      id: portId,
      name: portName ?? '',
      label: displayName ?? '',
      vendorId: vendorId ?? '',
      productId: productId ?? '',
    }));
    safeSend(getMainWindow(), 'onLichtSerialPorts', entries);
  });

  const devices = createChoice<Electron.USBDevice>('usb', ({ deviceId }) => deviceId);
  hear('lichtUsbChoose', ([id]) => devices.choose(String(id ?? '')));
  defaultSession.on('select-usb-device', (event, { deviceList, frame }, answer) => {
    event.preventDefault();
    // Without an id the request ends; an empty one would be looked for.
    if (!devices.offer(frame?.url ?? '', deviceList, (id) => (id ? answer(id) : answer()))) return;
    const entries = deviceList.map(({ deviceId, productName, vendorId, productId }) => ({
      id: deviceId,
      name: productName ?? '',
      vendorId,
      productId,
    }));
    safeSend(getMainWindow(), 'onLichtUsbDevices', entries);
  });

  defaultSession.setDevicePermissionHandler(
    ({ deviceType, origin, device }) =>
      (deviceType === 'serial' || deviceType === 'usb') &&
      origin.startsWith('file:') &&
      isChosen(deviceType, device),
  );
}
