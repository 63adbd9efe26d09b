// A window's page: what it loads, which messages reach it, and what may happen in it.
import type {
  BrowserWindowConstructorOptions,
  HandlerDetails,
  WebContents,
  WindowOpenHandlerResponse,
} from 'electron';
import type { Chromium, Protocol, Target } from './chromium';
import { CompleteEmitter, PreventableEvent } from './complete';
import { answerPage } from './devices';
import type { PreloadGlobals } from './in-page/preload-world';
import { ipcMain } from './ipc-main';
import type { Page } from './pages';
import { Requests } from './requests';
import { running } from './running';
import { PageSession } from './session';
import { codec, pageScript, preloadScript, workerScript } from './world-scripts';

/**
 * Three places must agree on this name: the binding, the preload script's world and the context
 * check in `listen`. If one differed, messages would find no context or no binding.
 */
const preloadWorldName = 'kavoron preload';
const toMain: keyof PreloadGlobals = 'kavoronToMain';
const fromMain: keyof PreloadGlobals = 'kavoronFromMain';
/** Long messages travel much faster in pieces. */
const pieceLength = 50_000;

/** The numbers that Chromium gives the failures that a program may want to tell apart. */
const errorCodes: Record<string, number> = {
  ERR_FAILED: -2,
  ERR_ABORTED: -3,
  ERR_FILE_NOT_FOUND: -6,
  ERR_ACCESS_DENIED: -10,
  ERR_BLOCKED_BY_CLIENT: -20,
  ERR_CONNECTION_RESET: -101,
  ERR_CONNECTION_REFUSED: -102,
  ERR_NAME_NOT_RESOLVED: -105,
  ERR_INTERNET_DISCONNECTED: -106,
  ERR_INVALID_URL: -300,
};

type OpenHandler = (details: HandlerDetails) => WindowOpenHandlerResponse;

/**
 * Stands for the main frame only, so it has no parent and lists no child frames. `url` stays empty
 * until the listeners of `Contents` write the first navigation into it.
 */
class Frame {
  url = '';
  readonly parent = null;
  readonly top = this;
  readonly frames = [];
  readonly isDestroyed = (): boolean => false;
  readonly executeJavaScript: WebContents['executeJavaScript'];

  constructor(contents: Contents) {
    this.executeJavaScript = (code, gesture) => contents.executeJavaScript(code, gesture);
  }

  get origin(): string {
    return this.url.startsWith('file:')
      ? 'file://'
      : URL.canParse(this.url)
        ? new URL(this.url).origin
        : 'null';
  }
}

/** What the window around a page does for it. */
interface Owner {
  isFrameless: boolean;
  moveBy(right: number, down: number): void;
  /** The user double-clicked the frame. */
  toggleMaximized(): void;
  adoptPopup(page: Page, options: BrowserWindowConstructorOptions): void;
  close(): void;
  setThrottling(isThrottled: boolean): void;
}

const events = [
  'console-message',
  'context-menu',
  'destroyed',
  'did-create-window',
  'did-fail-load',
  'did-finish-load',
  'did-navigate',
  'did-navigate-in-page',
  'did-start-loading',
  'did-stop-loading',
  'dom-ready',
  'page-title-updated',
  'render-process-gone',
  'responsive',
  'unresponsive',
  'will-navigate',
  'will-redirect',
];

export class Contents extends CompleteEmitter {
  static readonly all = new Set<Contents>();
  private static lastId = 0;

  readonly id = ++Contents.lastId;
  readonly mainFrame = new Frame(this);
  /**
   * Empty until `prepare` fills it. Chromium gives a page's main frame the same id as its target,
   * so `listen` also uses this to tell the main frame from others.
   */
  targetId = '';
  /**
   * Resolves only once every setup command has been answered. Whatever talks to the page waits for
   * it, so a call made right after construction is held back, not lost.
   */
  private readonly page: Promise<Target>;
  private readonly requests: Requests;
  /**
   * The preload's execution context in the main frame, or undefined while there is none, as
   * between two documents. `send` drops its message then.
   */
  private context: number | undefined;
  /**
   * The beginnings of messages whose last piece hasn't come yet, by the execution context that
   * sends them, so that frames speaking at the same time don't mix.
   */
  private readonly received = new Map<number, string>();
  private destroyed = false;
  private loading = false;
  private title = '';
  private userAgent = '';
  private lastOpen: Protocol.Page.windowOpenPayload | undefined;
  private openHandler: OpenHandler = () => ({ action: 'allow' });

  constructor(
    readonly session: PageSession,
    private readonly preferences: NonNullable<BrowserWindowConstructorOptions['webPreferences']>,
    opened: Promise<Page>,
    readonly owner: Owner,
  ) {
    super('webContents', events);
    this.requests = new Requests(this);
    this.page = opened.then((page) => this.prepare(page));
    // Opening can fail because the window was closed meanwhile, which is no news, so only a
    // failure before that is logged. Either way the contents end as destroyed, and the rejection
    // counts as handled.
    this.page.catch((error) => {
      if (!this.destroyed) console.error('A window could not be opened:', error);
      this.markDestroyed();
    });
    Contents.all.add(this);
    session.pages.add(this);
    // Must follow the assignment of `page`, because `setUserAgent` sends its command through that
    // promise.
    if (session.getUserAgent() !== PageSession.defaultUserAgent) this.setUserAgent(session.getUserAgent());
  }

  /** All in one burst: awaiting a reply before the page is let run can hang, navigating before the last loses scripts. */
  private async prepare({ target, info }: Page): Promise<Target> {
    // Set before `listen`, whose handlers compare frame ids with it.
    this.targetId = info.targetId;
    target.gone.then(() => this.markDestroyed());
    this.listen(target);
    const { preload, additionalArguments = [] } = this.preferences;
    const names = { toPreload: `preload ${this.id}`, toPage: `page ${this.id}` };
    // Whatever has to be awaited is fetched here, so that the commands below leave without a pause
    // between them.
    const schemes = await this.session.protocol.addresses();
    const { chromium } = await running;
    const environment = {
      argv: [process.execPath, '--type=renderer', ...additionalArguments],
      env: process.env,
      platform: process.platform,
      arch: process.arch,
      versions: process.versions,
      type: 'renderer',
      sandboxed: true,
      contextIsolated: true,
    };
    // Building the array already sends the commands, in this order. The page is let run by the
    // last one, when the binding, both scripts, the request listener and the worker hook have been
    // asked for. If one reply is a failure, `page` rejects and the contents are marked as
    // destroyed.
    const replies = [
      target.send('Page.enable'),
      target.send('Runtime.enable'),
      target.send('Inspector.enable'),
      target.send('Runtime.addBinding', { name: toMain, executionContextName: preloadWorldName }),
      target.send('Page.addScriptToEvaluateOnNewDocument', { source: pageScript({ ...names, schemes }) }),
      target.send('Page.addScriptToEvaluateOnNewDocument', {
        source: preloadScript(
          { ...names, process: environment, isFrameless: this.owner.isFrameless },
          preload,
        ),
        worldName: preloadWorldName,
      }),
      this.requests.listen(target),
      this.catchWorkers(target, chromium, workerScript(schemes)),
      target.send('Runtime.runIfWaitingForDebugger'),
    ];
    await Promise.all(replies);
    return target;
  }

  /** A worker waits until it has the script that comes before its own. */
  private catchWorkers(target: Target, chromium: Chromium, expression: string): Promise<unknown> {
    // Listening starts before attaching is switched on, so no worker can slip by. Each one is
    // stopped at its start, gets the expression and is then let run; the two commands go to the
    // same session in that order. The filter takes workers and excludes every other kind of
    // target.
    target.on('Target.attachedToTarget', ({ sessionId }) => {
      const worker = chromium.target(sessionId);
      worker.tell('Runtime.evaluate', { expression });
      worker.tell('Runtime.runIfWaitingForDebugger');
    });
    return target.send('Target.setAutoAttach', {
      autoAttach: true,
      waitForDebuggerOnStart: true,
      flatten: true,
      filter: [{ type: 'worker' }, { exclude: true }],
    });
  }

  /**
   * Called before the domains are enabled, so that their first events already find a listener.
   * Frames inside the page report through the same target, which is why most handlers check whose
   * event it is.
   */
  private listen(target: Target): void {
    const isMain = (frameId: unknown): boolean => frameId === this.targetId;
    target.on('Runtime.executionContextCreated', ({ context }) => {
      // Inner frames get a preload world of the same name. Without the frame check the last one
      // created would receive what `send` means for the main frame.
      if (context.name === preloadWorldName && isMain(context.auxData?.['frameId']))
        this.context = context.id;
    });
    // A context that goes away takes its unfinished message with it; the rest of that message can
    // no longer come.
    target.on('Runtime.executionContextDestroyed', ({ executionContextId }) => {
      if (executionContextId === this.context) this.context = undefined;
      this.received.delete(executionContextId);
    });
    target.on('Runtime.executionContextsCleared', () => {
      this.context = undefined;
      this.received.clear();
    });
    target.on('Runtime.bindingCalled', ({ name, payload, executionContextId }) => {
      if (name === toMain) this.receivePiece(executionContextId, payload);
    });
    target.on('Runtime.consoleAPICalled', (call) => this.reportConsole(call));
    target.on('Page.frameNavigated', ({ frame }) => {
      if (frame.parentId) return;
      this.mainFrame.url = this.session.protocol.original(frame.url + (frame.urlFragment ?? ''));
      this.emit('did-navigate', new PreventableEvent(), this.getURL(), 200, 'OK');
    });
    target.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      if (!isMain(frameId)) return;
      this.mainFrame.url = this.session.protocol.original(url);
      this.emit('did-navigate-in-page', new PreventableEvent(), this.getURL(), true, 1, 1);
    });
    target.on('Page.frameStartedLoading', ({ frameId }) => {
      if (!isMain(frameId)) return;
      this.loading = true;
      this.emit('did-start-loading');
    });
    target.on('Page.frameStoppedLoading', ({ frameId }) => {
      if (!isMain(frameId)) return;
      this.loading = false;
      this.emit('did-stop-loading');
    });
    target.on('Page.domContentEventFired', () => this.emit('dom-ready', new PreventableEvent()));
    target.on('Page.loadEventFired', () => this.emit('did-finish-load', new PreventableEvent()));
    target.on('Page.frameRequestedNavigation', ({ frameId, url, disposition }) => {
      if (isMain(frameId) && disposition === 'currentTab') this.requests.pageNavigates(url);
    });
    // Kept for `decidePopup`, because the name and the features of the new window come with this
    // event and not with the new page.
    target.on('Page.windowOpen', (open) => {
      this.lastOpen = open;
    });
    target.on('Page.javascriptDialogOpening', ({ type }) => {
      // Electron asks nobody: a page that wants to stay, stays.
      if (type === 'beforeunload') target.tell('Page.handleJavaScriptDialog', { accept: false });
    });
    target.on('Inspector.targetCrashed', () => {
      this.emit('render-process-gone', new PreventableEvent(), { reason: 'crashed', exitCode: 1 });
    });
  }

  /**
   * The first character of a piece is a mark: '+' means that more follows, anything else ends the
   * message. '+ab', '+cd' and '.ef' make 'abcdef'. The store is emptied before decoding, so text
   * that can't be decoded doesn't spoil the next message of that context.
   */
  private receivePiece(context: number, piece: string): void {
    const text = (this.received.get(context) ?? '') + piece.slice(1);
    if (piece.startsWith('+')) {
      this.received.set(context, text);
      return;
    }
    this.received.delete(context);
    const [kind, channel, id, args] = codec.decode(text) as [string, string, number, unknown[]];
    if (kind === 'send') ipcMain.receive(this, channel, args);
    else this.answer(context, kind, channel, id, args);
  }

  /**
   * The reply goes to the context that asked, which may belong to an inner frame. Encoding happens
   * inside the `try`, so a value that can't be encoded also reaches the page as a failure. A
   * handler of 'load' that throws Error('no') gives "Error invoking remote method 'load': Error:
   * no".
   */
  private async answer(
    context: number,
    kind: string,
    channel: string,
    id: number,
    args: unknown[],
  ): Promise<void> {
    try {
      const value = await (kind === 'invoke'
        ? ipcMain.answer(this, channel, args)
        : answerPage(channel, args, this));
      this.post(context, codec.encode(['answer', channel, id, value]));
    } catch (error) {
      const message =
        kind === 'invoke' ? `Error invoking remote method '${channel}': ${error}` : String(error);
      this.post(context, codec.encode(['failure', channel, id, new Error(message)]));
    }
  }

  send(channel: string, ...args: unknown[]): void {
    if (this.destroyed) throw new TypeError('Object has been destroyed');
    const text = codec.encode(['message', channel, 0, args]);
    // As in Electron, a message to a page that isn't there yet is lost.
    if (this.context !== undefined) this.post(this.context, text);
  }

  /**
   * Text of 120,000 characters leaves as '+' with 50,000, '+' with 50,000 and '.' with 20,000;
   * exactly 50,000 go in a single '.' piece. Nothing is awaited after the page is there, so the
   * pieces of two messages never interleave, which `receivePiece` on this side and its counterpart
   * rely on. `JSON.stringify` makes each piece a valid string literal.
   */
  private async post(contextId: number, text: string): Promise<void> {
    const target = await this.page;
    let start = 0;
    const piece = (mark: string, end?: number): void => {
      const expression = `${fromMain}(${JSON.stringify(mark + text.slice(start, end))})`;
      target.tell('Runtime.evaluate', { expression, contextId });
    };
    for (; text.length - start > pieceLength; start += pieceLength) piece('+', start + pieceLength);
    piece('.');
  }

  async loadURL(
    address: string,
    options: { httpReferrer?: unknown; userAgent?: string } = {},
  ): Promise<void> {
    if (options.userAgent) this.setUserAgent(options.userAgent);
    // Set before the first `await`, so that `executeJavaScript` called right after this waits for
    // the new page instead of running in the old one.
    this.loading = true;
    const target = await this.page;
    this.requests.programNavigates();
    // Listens before navigating, since a quick page could fire its load event before the reply to
    // the command is handled.
    const finished = new Promise<void>((resolve) => target.once('Page.loadEventFired', () => resolve()));
    // Chromium leaves out `loaderId` when only the fragment changes, and then no load event will
    // come, so there is nothing to wait for. The same goes for an aborted navigation. The race
    // with `closed` keeps the caller from waiting forever for a page that is closed while it
    // loads.
    const { loaderId, errorText } = await target.send('Page.navigate', {
      url: this.session.protocol.answering(address),
      ...(typeof options.httpReferrer === 'string' && { referrer: options.httpReferrer }),
    });
    // A page that fails to load gives way to one that says so, and can't be closed before that stands.
    if (loaderId && errorText !== 'net::ERR_ABORTED') await Promise.race([finished, this.closed()]);
    if (errorText) throw this.fail(address, errorText.replace('net::', ''));
  }

  /**
   * Tells of a failure twice, as an event and as the error that `loadURL` throws.
   * ERR_CONNECTION_REFUSED gives code -102 and 'ERR_CONNECTION_REFUSED (-102) loading …'; a
   * description outside the table gets -2, the number of ERR_FAILED.
   */
  private fail(address: string, description: string): Error {
    this.loading = false;
    const code = errorCodes[description] ?? -2;
    this.emit('did-fail-load', new PreventableEvent(), code, description, address, true, 1, 1);
    const error = new Error(`${description} (${code}) loading '${address}'`);
    return Object.assign(error, { errno: code, code: description, url: address });
  }

  private closed(): Promise<void> {
    return new Promise((resolve) => this.once('destroyed', () => resolve()));
  }

  /**
   * Waits while a page is loading or none has come yet. No context is named, so the code runs in
   * the page's own world and not in that of the preload. A promise is awaited, and its result must
   * survive being copied by value. What the page throws is rethrown here with its description as
   * the message.
   */
  async executeJavaScript(expression: string, userGesture = false): Promise<unknown> {
    const target = await this.page;
    if (this.loading || !this.getURL())
      await new Promise<void>((resolve) => this.once('did-stop-loading', resolve));
    const { result, exceptionDetails } = await target.send('Runtime.evaluate', {
      expression,
      userGesture,
      awaitPromise: true,
      returnByValue: true,
    });
    if (!exceptionDetails) return result.value;
    throw new Error(exceptionDetails.exception?.description ?? String(exceptionDetails.exception?.value));
  }

  private reportConsole({ type, args, stackTrace }: Protocol.Runtime.consoleAPICalledPayload): void {
    const levels: Record<string, string> = { debug: 'debug', warning: 'warning', error: 'error' };
    const level = levels[type] ?? 'info';
    // Objects come without a value and show their description; an argument with neither, such as
    // undefined, shows its type.
    const message = args.map((arg) => String(arg.value ?? arg.description ?? arg.type)).join(' ');
    const place = stackTrace?.callFrames[0];
    const details = { level, message, lineNumber: place?.lineNumber ?? 0, sourceId: place?.url ?? '' };
    this.emit('console-message', Object.assign(new PreventableEvent(), details));
  }

  setWindowOpenHandler(handler: OpenHandler): void {
    this.openHandler = handler;
  }

  /** Decides about a page that this one opens, which waits to be let run. */
  decidePopup(page: Page): void {
    // Falls back to what the new page says of itself if no 'Page.windowOpen' was seen. The stored
    // event is cleared at once, so that it can't describe a later window.
    const { url = page.info.url, windowName = '', windowFeatures = [] } = this.lastOpen ?? {};
    this.lastOpen = undefined;
    const response = this.openHandler({
      url,
      frameName: windowName,
      features: windowFeatures.join(','),
      disposition: windowFeatures.length ? 'new-window' : 'foreground-tab',
      referrer: { url: this.getURL(), policy: 'strict-origin-when-cross-origin' },
    });
    if (response.action === 'allow') this.owner.adoptPopup(page, response.overrideBrowserWindowOptions ?? {});
    else {
      // The opener stands still until the new page runs: closing that before would at times leave it so for good.
      // With its requests held back, it loads nothing.
      page.target.tell('Fetch.enable');
      page.target.tell('Runtime.runIfWaitingForDebugger');
      running.then(({ chromium }) =>
        chromium.root.tell('Target.closeTarget', { targetId: page.info.targetId }),
      );
    }
  }

  getURL = (): string => this.mainFrame.url;
  getTitle = (): string => this.title;
  /**
   * Called when the page reports its title. Repeating the same title emits nothing.
   */
  setTitle(title: string): void {
    if (title === this.title) return;
    this.title = title;
    this.emit('page-title-updated', new PreventableEvent(), title, true);
  }
  isLoading = (): boolean => this.loading;
  isLoadingMainFrame = (): boolean => this.loading;
  isDestroyed = (): boolean => this.destroyed;
  /**
   * A user agent set on this page wins over that of the session; an empty one counts as not set.
   */
  getUserAgent = (): string => this.userAgent || this.session.getUserAgent();

  setUserAgent(userAgent: string): void {
    this.userAgent = userAgent;
    this.tell('Emulation.setUserAgentOverride', { userAgent });
  }

  setBackgroundThrottling(isThrottled: boolean): void {
    this.owner.setThrottling(isThrottled);
  }

  async clearStorage(storageTypes: string): Promise<void> {
    const { origin } = this.mainFrame;
    await (await this.page).send('Storage.clearDataForOrigin', { origin, storageTypes });
  }

  forcefullyCrashRenderer(): void {
    this.tell('Page.crash');
  }

  reload(): void {
    this.tell('Page.reload', {});
  }

  /**
   * No key is named: the event only carries an editing command, which Chromium carries out on
   * whatever has the focus.
   */
  async edit(command: 'cut' | 'copy' | 'paste' | 'selectAll'): Promise<void> {
    await (await this.page).send('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: [command] });
  }

  openDevTools(): void {}
  closeDevTools(): void {}

  async capturePage(): Promise<{ toPNG: () => Buffer; toDataURL: () => string }> {
    const { data } = await (await this.page).send('Page.captureScreenshot', { format: 'png' });
    return { toPNG: () => Buffer.from(data, 'base64'), toDataURL: () => `data:image/png;base64,${data}` };
  }

  /**
   * By default the page isn't asked and goes at once. Otherwise 'Page.close' lets its
   * `beforeunload` run, and a page that objects stays, because `listen` turns the dialog down.
   * While a page is loading the command is sent again when loading stops.
   */
  close({ waitForBeforeUnload = false } = {}): void {
    if (!waitForBeforeUnload) {
      this.destroy();
      return;
    }
    const close = () => this.tell('Page.close');
    close();
    // Chromium forgets it when another page is just about to come.
    if (this.loading) this.once('did-stop-loading', close);
  }

  destroy(): void {
    // The target is closed through the root connection after `page` has settled, because only then
    // is `targetId` known. A failed setup is ignored here, so that its target is closed too. The
    // contents count as destroyed at once, before Chromium has done anything.
    running.then(async ({ chromium }) => {
      await this.page.catch(() => {});
      chromium.root.tell('Target.closeTarget', { targetId: this.targetId });
    });
    this.markDestroyed();
  }

  /**
   * Reached from `destroy`, from a target that has gone and from a failed opening, often more than
   * one of them for the same page. The check lets 'destroyed' be emitted once, and the flag is set
   * before, so listeners already see the final state.
   */
  markDestroyed(): void {
    if (this.destroyed) return;
    this.destroyed = true;
    Contents.all.delete(this);
    this.session.pages.delete(this);
    this.emit('destroyed');
  }

  /**
   * For commands whose reply nobody needs. They wait until the page is prepared and are dropped
   * silently if it never is.
   */
  tell<M extends keyof Protocol.CommandParameters>(method: M, params?: Protocol.CommandParameters[M]): void {
    this.page.then(
      (target) => target.tell(method, params),
      () => {},
    );
  }
}

export const webContents = {
  getAllWebContents: (): Contents[] => [...Contents.all],
  fromId: (id: number): Contents | undefined => [...Contents.all].find((contents) => contents.id === id),
  fromDevToolsTargetId: (id: string): Contents | undefined =>
    [...Contents.all].find((contents) => contents.targetId === id),
};
