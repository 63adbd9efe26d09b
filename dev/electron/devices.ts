// Answers pages that want a device or a captured screen, by asking the program's hooks as Electron does.
import type { DisplayMediaRequestHandlerHandlerRequest, Streams } from 'electron';
import { PreventableEvent } from './complete';
import type { Contents } from './contents';
import { type Device, record } from './record';

type Kind = 'serial' | 'usb';
type Filter = Record<string, number>;

/** A refusal that reaches the page as a `DOMException`. */
class Refusal extends Error {
  /**
   * `answerPage` sends the name and the message on separately, so the name must be that of the
   * `DOMException` the page expects, such as 'NotFoundError'.
   */
  constructor(
    override readonly name: string,
    message: string,
  ) {
    super(message);
  }
}

const devicesOf = (kind: Kind): Device[] => (kind === 'serial' ? record.serialPorts : record.usbDevices);

/** What the page sees of a device. */
function describe(kind: Kind, { id, name, vendorId, productId, serialNumber, details }: Device): object {
  if (kind === 'serial') return { id, info: { usbVendorId: vendorId, usbProductId: productId } };
  const names = { productName: name, manufacturerName: '', serialNumber };
  // `details` comes last, so a device can replace any field before it, for instance the empty
  // `configurations`.
  return { id, description: { vendorId, productId, ...names, configurations: [], ...details } };
}

/** What the program's hooks see of it. */
function offer(kind: Kind, { id, name, vendorId, productId, serialNumber }: Device): object {
  // The ids are decimal strings for serial ports and numbers for USB devices: vendor 9025 is
  // offered as '9025' or as 9025.
  return kind === 'serial'
    ? {
        portId: id,
        portName: name,
        displayName: name,
        vendorId: `${vendorId}`,
        productId: `${productId}`,
        serialNumber,
      }
    : { deviceId: id, productName: name, vendorId, productId, serialNumber };
}

/**
 * One matching filter is enough, but all it names must match. What a filter leaves out is replaced
 * by the device's own number and so always fits: { usbVendorId: 9025 } takes every product of
 * vendor 9025. Both spellings are read because serial filters carry the prefix and USB filters
 * don't. No filters at all let every device through.
 */
function fits(device: Device, filters: Filter[]): boolean {
  const vendor = (filter: Filter) => filter['vendorId'] ?? filter['usbVendorId'] ?? device.vendorId;
  const product = (filter: Filter) => filter['productId'] ?? filter['usbProductId'] ?? device.productId;
  return (
    filters.length === 0 ||
    filters.some((filter) => vendor(filter) === device.vendorId && product(filter) === device.productId)
  );
}

/** The devices that the user has chosen before. */
const chosen = new Set<string>();

function listDevices(kind: Kind, { session, mainFrame }: Contents): object[] {
  const isAllowed = (device: Device): boolean => {
    // A handler of the program decides alone once it is set; earlier choices count only without
    // one.
    const handler = session.devicePermission;
    if (!handler) return chosen.has(device.id);
    return handler({ deviceType: kind, origin: mainFrame.origin, device: offer(kind, device) as never });
  };
  return devicesOf(kind)
    .filter(isAllowed)
    .map((device) => describe(kind, device));
}

async function chooseDevice(kind: Kind, filters: Filter[], contents: Contents): Promise<object> {
  const { session } = contents;
  const fitting = devicesOf(kind).filter((device) => fits(device, filters));
  const offers = fitting.map((device) => offer(kind, device));
  // A listener that calls `preventDefault` may answer whenever it likes, and the page waits until
  // then. Without that call the choice ends as empty right after the event, unless a listener has
  // already answered, since the first `resolve` wins.
  const id = await new Promise<string | undefined>((resolve) => {
    const event = new PreventableEvent();
    if (kind === 'serial') session.emit('select-serial-port', event, offers, contents, resolve);
    else session.emit('select-usb-device', event, { deviceList: offers, frame: contents.mainFrame }, resolve);
    if (!event.defaultPrevented) resolve(undefined);
  });
  // Searches only the devices that were offered, so an id that doesn't fit the page's filters is
  // refused like no choice at all.
  const device = fitting.find((candidate) => candidate.id === id);
  if (!device)
    throw new Refusal('NotFoundError', `No ${kind === 'serial' ? 'port' : 'device'} selected by the user.`);
  chosen.add(device.id);
  return describe(kind, device);
}

function useDevice(id: string, method: string, args: unknown[]): unknown {
  const device = [...record.serialPorts, ...record.usbDevices].find((candidate) => candidate.id === id);
  if (!device) throw new Refusal('NetworkError', 'The device has been lost.');
  // Recorded before the device answers, so a call that fails is in the list too. A device without
  // `answer` returns undefined.
  device.calls.push({ method, args });
  return device.answer?.(method, args);
}

/** Of each capture, the moment when it is ended from outside. */
const endings = new Map<number, Promise<void>>();

/**
 * The promise's function runs at once, so the capture is in the record before its id is returned.
 * Entries are never taken out of `endings`, which keeps the size a source of fresh ids: 1, then 2,
 * even if the first capture has stopped.
 */
function startCapture(name: string): number {
  const id = endings.size + 1;
  endings.set(id, new Promise((end) => record.captures.push({ id, name, end })));
  return id;
}

async function capture(
  wantsVideo: boolean,
  wantsSound: boolean,
  { session, mainFrame }: Contents,
): Promise<object> {
  const handler = session.displayMedia;
  if (!handler) throw new Refusal('NotSupportedError', 'Not supported');
  const request = {
    frame: mainFrame,
    securityOrigin: mainFrame.origin,
    videoRequested: wantsVideo,
    audioRequested: wantsSound,
    userGesture: true,
  };
  // Turns the handler's callback into a promise. An answer without streams becomes an empty object
  // and is refused below for want of a video.
  const { video, audio } = await new Promise<Streams>((resolve) =>
    handler(request as unknown as DisplayMediaRequestHandlerHandlerRequest, (streams) =>
      resolve(streams ?? {}),
    ),
  );
  if (!video) throw new Refusal('NotAllowedError', 'Permission denied');
  const name = 'name' in video ? video.name : '';
  // Sound needs both sides: the page must have asked for it and the handler must have offered it.
  return { id: startCapture(name), name, hasSound: wantsSound && audio !== undefined };
}

/** Answers what the pages' scripts of `in-page/` ask. */
export async function answerPage(what: string, args: unknown[], sender: Contents): Promise<object> {
  try {
    // The `await` matters: without it a rejected promise would leave the `try` and not become an
    // `error` pair. The page gets either `value` or `error`, so a refusal travels as an ordinary
    // answer.
    return { value: await answer(what, args, sender) };
  } catch (error) {
    if (!(error instanceof Error)) throw error;
    return { error: [error.name, error.message] };
  }
}

function answer(what: string, args: unknown[], sender: Contents): unknown {
  const [first, second, third] = args;
  switch (what) {
    case 'list-devices':
      return listDevices(first as Kind, sender);
    case 'choose-device':
      return chooseDevice(first as Kind, second as Filter[], sender);
    case 'use-device':
      return useDevice(String(first), String(second), third as unknown[]);
    case 'forget-device':
      return void chosen.delete(String(first));
    case 'capture':
      return capture(Boolean(first), Boolean(second), sender);
    case 'capture-end':
      // Returns the promise itself, so the page's question stays open until someone calls `end` on
      // the record. An unknown id is answered at once with undefined.
      return endings.get(Number(first));
    case 'capture-stopped':
      record.captures = record.captures.filter(({ id }) => id !== first);
      return undefined;
    case 'title':
      return sender.setTitle(String(first));
    case 'context-menu':
      return void sender.emit('context-menu', new PreventableEvent(), first);
    case 'close':
      return sender.owner.close();
    case 'move-window':
      return sender.owner.moveBy(Number(first), Number(second));
    case 'double-click-frame':
      return sender.owner.toggleMaximized();
    default:
      throw new Error(`The page asks for ${what}`);
  }
}
