// Electron's `app`: the program's life cycle, its names and folders.
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { dirname, join, resolve } from 'node:path';
import type { App } from 'electron';
import { commandLine, entry, executable, language, switches } from './command-line';
import { CompleteEmitter, PreventableEvent } from './complete';
import { handedOver, hasLock, releaseLock, requestLock } from './instance-lock';
import { record } from './record';
import { BrowserWindow } from './windows';

type PathName = Parameters<App['getPath']>[0];

/**
 * Each field may be missing: the name falls back to "Electron", the version to 0.0.0 and the main
 * module to `index.js`.
 */
interface Manifest {
  name?: string;
  productName?: string;
  version?: string;
  main?: string;
}

function readManifest(folder: string): Manifest {
  const file = join(folder, 'package.json');
  if (!existsSync(file)) throw new Error(`Unable to find Electron app at ${folder}`);
  return JSON.parse(readFileSync(file, 'utf8'));
}

/**
 * Listening for a name outside this list still works but logs a warning, so an event that is newly
 * emitted belongs here too.
 */
const events = [
  'activate',
  'before-quit',
  'browser-window-created',
  'child-process-gone',
  'open-url',
  'quit',
  'ready',
  'second-instance',
  'web-contents-created',
  'will-quit',
  'window-all-closed',
];

/**
 * An undisturbed `quit()` runs through `before-quit`, the closing of the windows, `will-quit` and
 * `exit()`, which emits `quit`. The base class returns a proxy, so reading a member that isn't
 * defined here throws an error with its name.
 */
class StandInApp extends CompleteEmitter {
  readonly commandLine = commandLine;
  readonly isPackaged = false;
  private readonly appPath = resolve(entry);
  private readonly manifest: Manifest;
  private readonly paths = new Map<PathName, string>();
  private name: string;
  private ready = false;
  private isQuitting = false;
  isExiting = false;
  closeChromium: () => Promise<void> = async () => {};
  /**
   * Must stand before `readiness`: the promise puts its `resolve` in here at once, and a later
   * initializer would overwrite it.
   */
  private becomeReady: () => void = () => {};
  private readonly readiness = new Promise<void>((resolve) => {
    this.becomeReady = resolve;
  });
  /** Settles when the program first waits to be ready: its main module may do so before it has run to its end. */
  readonly waitedFor: Promise<void>;
  private noteWaiting: () => void = () => {};

  constructor() {
    super('app', events);
    this.manifest = readManifest(this.appPath);
    this.name = this.manifest.productName ?? this.manifest.name ?? 'Electron';
    this.waitedFor = new Promise((resolve) => {
      this.noteWaiting = resolve;
    });
    // A folder chosen on the command line goes in as if by `setPath`, ahead of the default that is
    // made from the name.
    const chosen = switches.get('user-data-dir');
    if (chosen) this.paths.set('userData', resolve(chosen));
    BrowserWindow.onCreated = (window) => {
      this.emit('browser-window-created', new PreventableEvent(), window);
      this.emit('web-contents-created', new PreventableEvent(), window.webContents);
    };
    BrowserWindow.onAllClosed = () => this.afterLastWindow();
    // Neither `before-quit` nor anything after it comes then.
    record.endSession = () => BrowserWindow.endSession(() => process.kill(process.pid, 'SIGKILL'));
  }

  get mainFile(): string {
    return resolve(this.appPath, this.manifest.main ?? 'index.js');
  }

  /**
   * The flag is set first, so listeners find `isReady()` true. Those of `ready` run before the
   * callbacks of `whenReady()`, which wait for the running code to end.
   */
  announceReady(): void {
    this.ready = true;
    this.becomeReady();
    this.emit('ready', new PreventableEvent(), {});
  }

  isReady = (): boolean => this.ready;
  whenReady(): Promise<void> {
    this.noteWaiting();
    return this.readiness;
  }

  /**
   * A listener that prevents `before-quit` leaves everything as it was. If one window refuses to
   * close, the others are still asked, but the quit is called off.
   */
  quit(): void {
    if (this.isQuitting) return;
    const event = new PreventableEvent();
    this.emit('before-quit', event);
    if (event.defaultPrevented) return;
    this.isQuitting = true;
    for (const window of BrowserWindow.getAllWindows()) {
      if (!window.close()) this.isQuitting = false;
    }
    // Without windows, no closing would lead on to `will-quit`.
    if (BrowserWindow.getAllWindows().length === 0) this.afterLastWindow();
  }

  /**
   * When the user closes the last window and nobody listens for `window-all-closed`, `quit()` runs
   * and comes back here with `isQuitting` set. With a listener, the program itself decides whether
   * to go on.
   */
  private afterLastWindow(): void {
    if (!this.isQuitting) {
      if (this.listenerCount('window-all-closed') === 0) this.quit();
      else this.emit('window-all-closed');
      return;
    }
    const event = new PreventableEvent();
    this.emit('will-quit', event);
    // Clearing the flag lets a later `quit()` start afresh.
    if (event.defaultPrevented) this.isQuitting = false;
    else this.exit(0);
  }

  /**
   * Called directly, this skips `before-quit` and `will-quit` and asks no window. Listeners of
   * `quit` run before the waiting starts, and the process ends only when Chromium has been closed.
   */
  async exit(code = 0): Promise<void> {
    if (this.isExiting) return;
    this.isExiting = true;
    this.emit('quit', new PreventableEvent(), code);
    await handedOver;
    await this.closeChromium();
    process.exit(code);
  }

  requestSingleInstanceLock(additionalData: unknown = {}): boolean {
    const me = { argv: process.argv, workingDirectory: process.cwd(), additionalData };
    // The lock belongs to the `userData` folder as it is now, so a path or name set later doesn't
    // move it. Another start that comes early is announced once this one is ready.
    return requestLock(this.getPath('userData'), me, (other) => {
      this.whenReady().then(() =>
        this.emit(
          'second-instance',
          new PreventableEvent(),
          other.argv,
          other.workingDirectory,
          other.additionalData,
        ),
      );
    });
  }
  hasSingleInstanceLock = hasLock;
  releaseSingleInstanceLock = releaseLock;

  /**
   * Only notes the request in `record`; nothing is registered with the system.
   */
  setAsDefaultProtocolClient(protocol: string, path = executable, args: string[] = []): boolean {
    record.protocolClients.push({ protocol, path, args });
    return true;
  }

  /**
   * Defaults are worked out at each call: after `setName('Probe')`, `userData` ends in `Probe` and
   * `logs` in `Probe/logs`, unless `userData` was set itself.
   */
  getPath(name: PathName): string {
    return this.paths.get(name) ?? this.defaultPath(name);
  }

  /**
   * For names without a case, `downloads` gives `Downloads` in the home folder, or in `userData`
   * if that was set explicitly.
   */
  private defaultPath(name: PathName): string {
    const home = homedir();
    switch (name) {
      case 'home':
        return home;
      case 'appData':
        return process.env['XDG_CONFIG_HOME'] || join(home, '.config');
      case 'userData':
        return join(this.getPath('appData'), this.name);
      case 'sessionData':
        return this.getPath('userData');
      case 'temp':
        return tmpdir();
      case 'exe':
        return executable;
      case 'logs':
        return join(this.getPath('userData'), 'logs');
      default:
        // Documents, downloads and the like: a start with a profile of its own leaves the user's alone.
        return join(this.paths.get('userData') ?? home, name.charAt(0).toUpperCase() + name.slice(1));
    }
  }

  setPath(name: PathName, path: string): void {
    this.paths.set(name, path);
  }

  /** Chromium's own files lie apart from the program's. */
  profileFolder(): string {
    const folder = join(this.getPath('sessionData'), 'Chromium');
    const preferences = join(folder, 'Default/Preferences');
    // Written only for a new profile, so settings that Chromium has saved there since are kept.
    if (!existsSync(preferences)) {
      mkdirSync(dirname(preferences), { recursive: true });
      // Electron offers no translations.
      writeFileSync(preferences, JSON.stringify({ translate: { enabled: false } }));
    }
    return folder;
  }

  getAppPath = (): string => this.appPath;
  getVersion = (): string => this.manifest.version ?? '0.0.0';
  /**
   * Cuts the region off: `de-DE` becomes `de`.
   */
  getLocale = (): string => language().replace(/-.*/, '');
  getName = (): string => this.name;
  setName(name: string): void {
    this.name = name;
  }

  /**
   * Does nothing, but has to exist, as the proxy would throw at the call.
   */
  setAppUserModelId(): void {}
  disableHardwareAcceleration(): void {
    // Has an effect only before Chromium is started, since it gets its switches then.
    commandLine.appendSwitch('disable-gpu');
  }
  focus(): void {
    BrowserWindow.getAllWindows()[0]?.focus();
  }
}

/**
 * Created on import, which therefore fails if the program's folder has no `package.json`.
 */
export const app = new StandInApp();
