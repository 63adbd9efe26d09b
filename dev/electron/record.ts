// What the outside world would have seen of the program, and levers on that world. Tests reach it in the main
// process as `globalThis.kavoronStandIn`.
import type { Display, MenuItemConstructorOptions, Point, Rectangle } from 'electron';

/** A display without taskbar, as the tests' default is one. */
export function makeDisplay(id: number, bounds: Rectangle): Display {
  const { width, height } = bounds;
  return {
    id,
    bounds,
    workArea: bounds,
    size: { width, height },
    workAreaSize: { width, height },
    nativeOrigin: { x: bounds.x, y: bounds.y },
    scaleFactor: 1,
    rotation: 0,
    label: `Display ${id}`,
    internal: false,
    detected: true,
    monochrome: false,
    colorDepth: 24,
    colorSpace: 'srgb',
    depthPerComponent: 8,
    displayFrequency: 60,
    accelerometerSupport: 'unknown',
    touchSupport: 'unknown',
    maximumCursorSize: { width: 0, height: 0 },
  };
}

/** A serial port or USB device that a test has plugged in. */
export interface Device {
  id: string;
  name: string;
  vendorId: number;
  productId: number;
  serialNumber?: string;
  /** More of what the page sees of a USB device, as `configurations`. */
  details?: object;
  /** What the page did with it, as `{ method: 'write', args: [bytes] }`. */
  calls: { method: string; args: unknown[] }[];
  /** What the page gets for a call; an error reaches it as a `DOMException` of the same name. */
  answer?: (method: string, args: unknown[]) => unknown;
}

/** A screen or window that a page captures now. */
export interface Capture {
  id: number;
  name: string;
  /** Ends it from outside, as the system's own button does, or a window that closes. */
  end(): void;
}

export const record = {
  openedExternally: [] as string[],
  openedPaths: [] as string[],
  shownInFolder: [] as string[],
  protocolClients: [] as { protocol: string; path: string; args: string[] }[],

  shortcuts: new Map<string, () => void>(),
  /** Presses a global shortcut; answers whether the program had registered it. */
  pressShortcut(accelerator: string): boolean {
    const callback = record.shortcuts.get(accelerator);
    callback?.();
    return callback !== undefined;
  },

  /** What the menu offers that is open now. */
  menu: [] as MenuItemConstructorOptions[],
  /** Presses an entry of it; answers whether there is one that can be pressed. */
  pressInMenu: async (_label: string): Promise<boolean> => false,

  /** Shuts the computer down. It waits for the program only while that holds it up by a window that shows. */
  endSession: (): void => {},

  makeDisplay,
  displays: [makeDisplay(1, { x: 0, y: 0, width: 1920, height: 1080 })],
  cursor: { x: 960, y: 540 } as Point,
  serialPorts: [] as Device[],
  usbDevices: [] as Device[],
  captureSources: [{ id: 'screen:1:0', name: 'Entire screen', display_id: '1' }],
  captures: [] as Capture[],
};

export type StandInRecord = typeof record;
declare global {
  var kavoronStandIn: StandInRecord;
}
globalThis.kavoronStandIn = record;
