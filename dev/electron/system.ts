// Electron's ways to the desktop: nothing here touches it, tests read and steer it through the record.
import { readFileSync } from 'node:fs';
import type {
  DesktopCapturer,
  DesktopCapturerSource,
  Display,
  GlobalShortcut,
  MenuItemConstructorOptions,
  Net,
  Point,
  PowerSaveBlocker,
  Rectangle,
  Screen,
  Shell,
} from 'electron';
import { CompleteEmitter, complete } from './complete';
import { record } from './record';
import { session } from './session';
import { BrowserWindow } from './windows';

const shellMembers: Pick<Shell, 'openExternal' | 'openPath' | 'showItemInFolder' | 'beep'> = {
  async openExternal(address) {
    record.openedExternally.push(address);
  },
  async openPath(path) {
    record.openedPaths.push(path);
    // In Electron's interface an empty string means that the path was opened; a failure would be
    // told as a message.
    return '';
  },
  showItemInFolder(path) {
    record.shownInFolder.push(path);
  },
  beep() {},
};
export const shell = complete('shell', shellMembers);

const shortcutMembers: Pick<
  GlobalShortcut,
  'register' | 'registerAll' | 'unregister' | 'unregisterAll' | 'isRegistered'
> = {
  register(accelerator, callback) {
    // The first callback keeps its accelerator. A second registration changes nothing and answers
    // false until the first is unregistered.
    if (record.shortcuts.has(accelerator)) return false;
    record.shortcuts.set(accelerator, callback);
    return true;
  },
  registerAll(accelerators, callback) {
    // Each accelerator goes through `register`, so those already taken are passed over while the
    // others are added. This needs `this`, so the method must be called on its object.
    for (const accelerator of accelerators) this.register(accelerator, callback);
  },
  unregister(accelerator) {
    record.shortcuts.delete(accelerator);
  },
  unregisterAll() {
    record.shortcuts.clear();
  },
  isRegistered: (accelerator) => record.shortcuts.has(accelerator),
};
export const globalShortcut = complete('globalShortcut', shortcutMembers);

/**
 * Zero inside the display, else the straight distance to its nearest pixel. The right and bottom
 * edges lie outside, hence the + 1: with x from 0 and a width of 1920, a point at 1919 gives 0 and
 * one at 1930 gives 11.
 */
function distance({ x, y }: Point, { bounds }: Display): number {
  const dx = Math.max(bounds.x - x, 0, x - bounds.x - bounds.width + 1);
  const dy = Math.max(bounds.y - y, 0, y - bounds.y - bounds.height + 1);
  return Math.hypot(dx, dy);
}

class StandInScreen
  extends CompleteEmitter
  implements
    Pick<Screen, 'getAllDisplays' | 'getPrimaryDisplay' | 'getDisplayNearestPoint' | 'getDisplayMatching'>
{
  /**
   * The record is read at each call, so displays or a cursor that a test puts there count from the
   * next call on.
   */
  getAllDisplays = (): Display[] => record.displays;
  getCursorScreenPoint = (): Point => record.cursor;

  /**
   * The first display in the record is the primary one. An empty list throws, and so do the two
   * searches below, which start from this display.
   */
  getPrimaryDisplay(): Display {
    const [first] = record.displays;
    if (!first) throw new Error('kavoronStandIn.displays is empty');
    return first;
  }

  getDisplayNearestPoint(point: Point): Display {
    // The comparison is strict, so on a tie the earlier display wins, and the primary one before
    // the others.
    return record.displays.reduce(
      (nearest, display) => (distance(point, display) < distance(point, nearest) ? display : nearest),
      this.getPrimaryDisplay(),
    );
  }

  getDisplayMatching({ x, y, width, height }: Rectangle): Display {
    // The centre of the rectangle decides, not the overlap. With two screens of 1920 side by side,
    // x 1800 and width 400 have their centre at 2000, which is on the second.
    return this.getDisplayNearestPoint({ x: x + width / 2, y: y + height / 2 });
  }
}
export const screen = new StandInScreen('screen');

const capturerMembers: Pick<DesktopCapturer, 'getSources'> = {
  async getSources({ types }) {
    // Hidden and minimized windows are left out, since `isVisible` is false for both.
    const own = BrowserWindow.getAllWindows()
      .filter((window) => window.isVisible())
      .map((window) => ({ id: window.getMediaSourceId(), name: window.getTitle(), display_id: '' }));
    const sources = [...record.captureSources, ...own];
    // An id begins with its kind, such as `window:1003:5`, so the wanted types are matched as
    // prefixes.
    const wanted = sources.filter(({ id }) => types.some((type) => id.startsWith(type)));
    return wanted.map((source): DesktopCapturerSource => {
      // The empty picture is a default: `source` is spread after it, so a recorded source with its
      // own thumbnail or icon keeps them. `nativeImage` is declared further down, which works
      // because this runs on a call and not while the module loads.
      const thumbnail = nativeImage.createEmpty() as unknown as DesktopCapturerSource['thumbnail'];
      return { appIcon: thumbnail, thumbnail, ...source };
    });
  },
};
export const desktopCapturer = complete('desktopCapturer', capturerMembers);

/**
 * Holds the bytes as they were given and doesn't decode them; an image is empty exactly when it
 * has no bytes.
 */
class Image {
  constructor(private readonly png: Buffer) {}
  isEmpty = (): boolean => this.png.length === 0;
  toPNG = (): Buffer => this.png;
  toDataURL = (): string => `data:image/png;base64,${this.png.toString('base64')}`;
}

/**
 * A file that can't be read gives an empty image instead of an error, so callers have to ask
 * `isEmpty`.
 */
function readImage(path: string): Buffer {
  try {
    return readFileSync(path);
  } catch {
    return Buffer.alloc(0);
  }
}

const makeImage = (png: Buffer): Image => complete('NativeImage', new Image(png));
export const nativeImage = complete('nativeImage', {
  createEmpty: () => makeImage(Buffer.alloc(0)),
  createFromPath: (path: string) => makeImage(readImage(path)),
  createFromBuffer: (png: Buffer) => makeImage(png),
  // What follows the first comma is decoded: "data:image/png;base64,AAAA" gives three bytes.
  // Without a comma the image is empty.
  createFromDataURL: (address: string) => makeImage(Buffer.from(address.split(',')[1] ?? '', 'base64')),
});

const blockers = new Set<number>();
/**
 * Ids start at 1 and go up with each start, so a stopped blocker's id isn't given out again.
 */
let lastBlocker = 0;
const blockerMembers: Pick<PowerSaveBlocker, 'start' | 'stop' | 'isStarted'> = {
  start() {
    blockers.add(++lastBlocker);
    return lastBlocker;
  },
  stop: (id) => blockers.delete(id),
  isStarted: (id) => blockers.has(id),
};
export const powerSaveBlocker = complete('powerSaveBlocker', blockerMembers);
export const powerMonitor = new CompleteEmitter('powerMonitor');

/**
 * The clipboard is this variable: text lasts as long as the process and doesn't reach the
 * desktop's clipboard.
 */
let copied = '';
export const clipboard = complete('clipboard', {
  readText: (): string => copied,
  writeText(text: string): void {
    copied = text;
  },
});

export const dialog = complete('dialog', {
  showErrorBox: (title: string, content: string): void => console.error(`${title}\n${content}`),
});

/** What entries with these roles do to the page that has the focus. */
const editing = ['cut', 'copy', 'paste', 'selectAll'] as const;

// Chooses an entry of the open menu by its exact label; an entry without `enabled` counts as
// enabled. The menu closes even if none fits. Editing roles act on the focused window's page, and
// the answer tells whether an entry was found, not whether it had an effect.
record.pressInMenu = async (label) => {
  const item = record.menu.find((each) => each.label === label && each.enabled !== false);
  record.menu = [];
  const role = editing.find((each) => each === item?.role);
  if (role) await BrowserWindow.getFocusedWindow()?.webContents.edit(role);
  return item !== undefined;
};

export const Menu = complete('Menu', {
  buildFromTemplate: (items: MenuItemConstructorOptions[]): object =>
    complete('menu', {
      items,
      popup(): void {
        // Opening a menu just lays its entries in the record, where `pressInMenu` looks for them.
        record.menu = items;
      },
    }),
  setApplicationMenu(): void {},
  getApplicationMenu: (): null => null,
});

/** A request that tells of each redirect, and waits for the program to follow it. */
class Request extends CompleteEmitter {
  private address: string;
  /**
   * One controller serves every hop, so an abort also stops a redirect that is followed later.
   */
  private readonly ended = new AbortController();

  constructor({ url }: { url: string; redirect: 'manual' }) {
    super('ClientRequest', ['redirect', 'response', 'error']);
    this.address = url;
  }

  end(): void {
    void this.ask();
  }

  followRedirect(): void {
    void this.ask();
  }

  abort(): void {
    this.ended.abort();
  }

  /**
   * Makes one hop per call: `end` starts the first, and each `followRedirect` asks again at the
   * address stored by the hop before.
   */
  private async ask(): Promise<void> {
    try {
      const { status, headers } = await fetch(this.address, {
        redirect: 'manual',
        signal: this.ended.signal,
      });
      // A status from 300 to 399 without a `Location`, such as 304, counts as the final response.
      const next = status >= 300 && status < 400 && headers.get('Location');
      if (next) {
        // A relative `Location` is resolved against the current address. It must be stored before
        // the event, because a listener may call `followRedirect` at once.
        this.address = new URL(next, this.address).href;
        this.emit('redirect', status, 'GET', this.address, {});
      } else this.emit('response', { statusCode: status });
    } catch (failure) {
      // An abort makes `fetch` reject too, but the program asked for that, so no `error` is told.
      if (!this.ended.signal.aborted) this.emit('error', failure);
    }
  }
}

const netMembers: Pick<Net, 'isOnline'> & {
  fetch: typeof fetch;
  request(options: { url: string; redirect: 'manual' }): object;
} = {
  isOnline: () => true,
  request: (options) => new Request(options),
  fetch: (input, options) => session.defaultSession.fetch(input, options),
};
export const net = complete('net', netMembers);
