// Electron's `BrowserWindow` over windows of Chromium's.
import { EventEmitter } from 'node:events';
import { pathToFileURL } from 'node:url';
import type { BrowserWindowConstructorOptions, LoadFileOptions, Rectangle } from 'electron';
import { CompleteEmitter, complete, PreventableEvent } from './complete';
import { Contents } from './contents';
import type { Page } from './pages';
import { Placement } from './placement';
import { type PageSession, session } from './session';

const events = [
  'ready-to-show',
  'show',
  'hide',
  'close',
  'closed',
  'focus',
  'blur',
  'page-title-updated',
  'minimize',
  'restore',
  'maximize',
  'unmaximize',
  'enter-full-screen',
  'leave-full-screen',
  'resize',
  'resized',
  'move',
  'moved',
  'responsive',
  'unresponsive',
  'query-session-end',
  'session-end',
];

class StandInWindow extends CompleteEmitter {
  /**
   * These two do nothing until other code puts its own functions in their place.
   */
  static onCreated: (window: StandInWindow) => void = () => {};
  static onAllClosed: () => void = () => {};
  /**
   * Windows stay here from their construction until `markClosed`, in the order of their creation.
   */
  private static readonly all = new Map<number, StandInWindow>();
  private static focused: StandInWindow | undefined;
  private static lastId = 0;

  readonly id = ++StandInWindow.lastId;
  readonly webContents: Contents;
  private readonly placement: Placement;
  private destroyed = false;
  /**
   * The state to which `restore` goes back; it has a meaning only while the window is minimized.
   */
  private beforeMinimized: Placement['state'] = 'normal';
  private title: string;
  private alwaysOnTop: boolean;

  constructor(options: BrowserWindowConstructorOptions = {}, popup?: Page) {
    super('BrowserWindow', events);
    const { webPreferences = {} } = options;
    this.title = options.title ?? 'Electron';
    this.alwaysOnTop = options.alwaysOnTop ?? false;
    this.placement = new Placement(options);

    const chosen = webPreferences.session as unknown as PageSession | undefined;
    // A session given as an object wins over a partition's name.
    const pageSession = chosen ?? session.fromPartition(webPreferences.partition ?? '');
    // A popup brings its page along, while other windows have to open one. Either way it is a
    // promise, so the constructor can return before the page exists.
    const page = popup ? Promise.resolve(popup) : this.placement.openPage(pageSession);
    // The placement needs the target's id to find the window. The empty handler keeps a failed
    // opening from becoming an unhandled rejection on this branch; `Contents` gets the same
    // promise.
    page.then(
      ({ info }) => this.placement.follow(info.targetId),
      () => {},
    );
    // Through these functions the page's side acts on its window without knowing this class.
    this.webContents = new Contents(pageSession, webPreferences, page, {
      adoptPopup: (opened, more) => this.adoptPopup(opened, more),
      close: () => this.close(),
      isFrameless: options.frame === false,
      moveBy: (right, down) => this.moveBy(right, down),
      toggleMaximized: () => (this.isMaximized() ? this.unmaximize() : this.maximize()),
      setThrottling: (isThrottled) => this.placement.setThrottling(isThrottled),
    });
    this.followContents();
    // A child goes with its parent and isn't asked: `destroy` emits no `close`.
    options.parent?.once('closed', () => this.destroy());
    // The window is listed before `onCreated` runs, so code called there finds it among the
    // others. Focus comes last, so listeners added there hear the first `focus`.
    StandInWindow.all.set(this.id, this);
    StandInWindow.onCreated(this);
    if (this.isVisible()) this.focus();
  }

  private followContents(): void {
    const { webContents } = this;
    // Told once, after the first load; later loads don't repeat it.
    webContents.once('did-finish-load', () => this.emit('ready-to-show'));
    // Both `close` and `destroy` work on the contents, and the window's own end follows from this
    // event.
    webContents.once('destroyed', () => this.markClosed());
    webContents.on('page-title-updated', (_event, title: string) => {
      // A listener that prevents the event keeps the window's old title, though the page has a new
      // one.
      const event = new PreventableEvent();
      this.emit('page-title-updated', event, title, true);
      if (!event.defaultPrevented) this.title = title;
    });
  }

  /**
   * Wraps the page that is already open in a window, then tells the opener's contents, whose
   * listeners thus get a finished window.
   */
  private adoptPopup(page: Page, options: BrowserWindowConstructorOptions): void {
    const window = new BrowserWindow(options, page);
    this.webContents.emit('did-create-window', window, { url: page.info.url });
  }

  override isGoneFor(member: string | symbol): boolean {
    // Listeners of `closed` still run, so the emitter's own members go on working.
    if (!this.destroyed || typeof member === 'symbol' || member in EventEmitter.prototype) return false;
    // Other members count as gone after the end, `getBounds` for one. The four named here still
    // work: `isDestroyed` answers true, and a second `destroy` does nothing.
    return !member.startsWith('_') && !['id', 'isDestroyed', 'destroyed', 'destroy'].includes(member);
  }

  loadURL = (address: string, options?: object): Promise<void> => this.webContents.loadURL(address, options);

  loadFile(file: string, { query, search, hash }: LoadFileOptions = {}): Promise<void> {
    const address = pathToFileURL(file);
    // `search` wins over `query`. A query of { a: '1' } becomes "?a=1", and without either the
    // address has no search part.
    address.search = search ?? String(new URLSearchParams(query));
    if (hash) address.hash = hash;
    return this.loadURL(address.href);
  }

  reload = (): void => this.webContents.reload();
  capturePage: Contents['capturePage'] = () => this.webContents.capturePage();

  show(): void {
    // The window must be visible first, as `focus` ignores a hidden one.
    this.showInactive();
    this.focus();
  }
  showInactive(): void {
    if (this.placement.visible) return;
    this.placement.visible = true;
    this.change('show');
  }
  hide(): void {
    if (!this.placement.visible) return;
    this.placement.visible = false;
    this.change('hide');
    this.blur();
  }

  minimize(): void {
    // Without this check a second call would store 'minimized' as the earlier state, and `restore`
    // could no longer bring the window back.
    if (this.isMinimized()) return;
    this.beforeMinimized = this.placement.state;
    this.placement.state = 'minimized';
    this.change('minimize');
    this.blur();
  }
  maximize(): void {
    if (this.isMaximized()) return;
    this.placement.state = 'maximized';
    // As in Electron, maximizing shows a hidden window but doesn't give it the focus.
    this.placement.visible = true;
    this.change('maximize', 'resize');
  }
  /**
   * On a window that isn't minimized this undoes maximizing. A minimized one returns to its
   * earlier state, so one that was maximized emits `restore` and then `maximize`.
   */
  restore(): void {
    if (!this.isMinimized()) {
      this.unmaximize();
      return;
    }
    this.placement.state = this.beforeMinimized;
    // As on Windows: a window that comes back to the full screen isn't "restored".
    if (this.isFullScreen()) this.change('enter-full-screen');
    else this.change('restore', ...(this.isMaximized() ? ['maximize'] : []));
    this.focus();
  }
  unmaximize(): void {
    if (!this.isMaximized()) return;
    this.placement.state = 'normal';
    this.change('unmaximize', 'resize');
  }
  setFullScreen(isFullScreen: boolean): void {
    // Without this check, `setFullScreen(false)` would turn a maximized window into a normal one.
    if (isFullScreen === this.isFullScreen()) return;
    this.placement.state = isFullScreen ? 'fullscreen' : 'normal';
    this.change(isFullScreen ? 'enter-full-screen' : 'leave-full-screen', 'resize');
  }
  /**
   * The state must be set before the call: the placement is arranged first, and then the events go
   * out in the given order, so listeners already read the new state.
   */
  private change(...events: string[]): void {
    this.placement.arrange();
    for (const event of events) this.emit(event, new PreventableEvent());
  }

  focus(): void {
    if (StandInWindow.focused === this || !this.isVisible()) return;
    // The old window's `blur` comes before the new one's `focus`, and in between no window has the
    // focus.
    StandInWindow.focused?.blur();
    StandInWindow.focused = this;
    this.webContents.tell('Page.bringToFront');
    this.emit('focus', new PreventableEvent());
  }
  blur(): void {
    // Only the holder can give up the focus, so hiding a window in the background doesn't take it
    // from another.
    if (StandInWindow.focused !== this) return;
    StandInWindow.focused = undefined;
    this.emit('blur', new PreventableEvent());
  }

  /** Answers whether the window agreed to close. */
  close(): boolean {
    const event = new PreventableEvent();
    this.emit('close', event);
    // True means that no listener objected, not that the window is gone. The page may have a
    // `beforeunload` handler, and the window ends when its contents tell of `destroyed`.
    if (!event.defaultPrevented) this.webContents.close({ waitForBeforeUnload: true });
    return !event.defaultPrevented;
  }
  destroy(): void {
    if (!this.destroyed) this.webContents.destroy();
  }
  private markClosed(): void {
    // `blur` goes out while the window still counts as alive. It leaves the list before `closed`,
    // so listeners see just the remaining windows. If one of them opens a new window, the list
    // isn't empty and `onAllClosed` doesn't run.
    this.blur();
    this.destroyed = true;
    StandInWindow.all.delete(this.id);
    this.emit('closed');
    if (StandInWindow.all.size === 0) StandInWindow.onAllClosed();
  }

  getBounds = (): Rectangle => this.placement.bounds;
  /**
   * Frames aren't reckoned with, so the content's bounds and the normal bounds are those of the
   * window.
   */
  getContentBounds = this.getBounds;
  getNormalBounds = this.getBounds;
  setBounds(wanted: Partial<Rectangle>): void {
    // The bounds are read again after the change, and what really differs decides the events: a
    // new x alone gives `move` without `resize`, and setting the same bounds gives neither.
    const before = this.getBounds();
    this.placement.bounds = wanted;
    const { x, y, width, height } = this.getBounds();
    if (x !== before.x || y !== before.y) this.emit('move', new PreventableEvent());
    if (width !== before.width || height !== before.height) this.emit('resize', new PreventableEvent());
  }
  getSize(): [number, number] {
    const { width, height } = this.getBounds();
    return [width, height];
  }
  getContentSize = this.getSize;
  setSize = (width: number, height: number): void => this.setBounds({ width, height });
  setContentSize = this.setSize;
  getPosition(): [number, number] {
    const { x, y } = this.getBounds();
    return [x, y];
  }
  setPosition = (x: number, y: number): void => this.setBounds({ x, y });
  private moveBy(right: number, down: number): void {
    const { x, y } = this.getBounds();
    this.setPosition(x + right, y + down);
  }
  center(): void {
    this.placement.center();
    this.placement.arrange();
  }
  setMinimumSize(width: number, height: number): void {
    this.placement.setMinimum(width, height);
  }

  setAlwaysOnTop(isOnTop: boolean): void {
    this.alwaysOnTop = isOnTop;
  }
  setTitle(title: string): void {
    this.title = title;
  }
  /**
   * From here to `setProgressBar` calls are accepted without any effect, so a program can make
   * them but can't observe a result.
   */
  setMenu(): void {}
  removeMenu(): void {}
  setMenuBarVisibility(): void {}
  setIcon(): void {}
  setSkipTaskbar(): void {}
  setBackgroundColor(): void {}
  setResizable(): void {}
  setIgnoreMouseEvents(): void {}
  setVisibleOnAllWorkspaces(): void {}
  moveTop(): void {}
  flashFrame(): void {}
  setProgressBar(): void {}

  /** The window's handle, and the page in it. */
  getMediaSourceId = (): string => `window:${1000 + this.id}:${this.webContents.id}`;
  isDestroyed = (): boolean => this.destroyed;
  /**
   * Minimizing leaves the placement's own `visible` as it was, so a restored window is visible
   * again without a call of `show`.
   */
  isVisible = (): boolean => this.placement.visible && !this.isMinimized();
  isFocused = (): boolean => StandInWindow.focused === this;
  isMinimized = (): boolean => this.placement.state === 'minimized';
  isMaximized = (): boolean => this.placement.state === 'maximized';
  isFullScreen = (): boolean => this.placement.state === 'fullscreen';
  isAlwaysOnTop = (): boolean => this.alwaysOnTop;
  getTitle = (): string => this.title;

  /** The system shuts down: a window may hold that up, but only while the user sees one of the program's. */
  static endSession(endProgram: () => void): void {
    const windows = StandInWindow.getAllWindows();
    // Each window gets its event before the answers are looked at, so one that objects doesn't
    // keep the others from hearing it.
    const tell = (name: string): boolean => {
      const events = windows.map((window) => {
        const event = Object.assign(new PreventableEvent(), { reasons: ['shutdown'] });
        window.emit(name, event);
        return event;
      });
      return events.some(({ defaultPrevented }) => defaultPrevented);
    };
    const isHeldUp = tell('query-session-end');
    // The question is asked once, but visibility is checked anew at each `hide`. With an objection
    // and two visible windows, hiding the first changes nothing; hiding the second tells
    // `session-end` and ends the program. Without an objection the call below does so at once.
    const endUnlessHeldUp = (): void => {
      if (isHeldUp && windows.some(({ placement }) => placement.visible)) return;
      tell('session-end');
      endProgram();
    };
    for (const window of windows) window.on('hide', endUnlessHeldUp);
    endUnlessHeldUp();
  }

  static getAllWindows = (): StandInWindow[] => [...StandInWindow.all.values()];
  static getFocusedWindow = (): StandInWindow | null => StandInWindow.focused ?? null;
  static fromId = (id: number): StandInWindow | null => StandInWindow.all.get(id) ?? null;
  static fromWebContents = (contents: unknown): StandInWindow | null =>
    StandInWindow.getAllWindows().find((window) => window.webContents === contents) ?? null;
}

export const BrowserWindow = complete('BrowserWindow', StandInWindow);
