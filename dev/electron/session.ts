// What pages of one profile share: schemes, permissions, user agent.
import type { Cookie, Session as ElectronSession } from 'electron';
import type { Protocol } from './chromium';
import { chromiumFetch } from './chromium-fetch';
import { CompleteEmitter, complete } from './complete';
import type { Contents } from './contents';
import { makeProtocol } from './protocol';
import { running } from './running';

type DevicePermission = NonNullable<Parameters<ElectronSession['setDevicePermissionHandler']>[0]>;
type DisplayMedia = NonNullable<Parameters<ElectronSession['setDisplayMediaRequestHandler']>[0]>;
type PermissionRequest = NonNullable<Parameters<ElectronSession['setPermissionRequestHandler']>[0]>;
type PermissionCheck = NonNullable<Parameters<ElectronSession['setPermissionCheckHandler']>[0]>;

/** Chromium's permissions by the names that Electron's hooks know them under. */
const permissionNames: [Protocol.Browser.PermissionType, string][] = [
  ['audioCapture', 'media'],
  ['videoCapture', 'media'],
  ['clipboardReadWrite', 'clipboard-read'],
  ['clipboardSanitizedWrite', 'clipboard-sanitized-write'],
  ['geolocation', 'geolocation'],
  ['idleDetection', 'idle-detection'],
  ['midi', 'midi'],
  ['midiSysex', 'midiSysex'],
  ['notifications', 'notifications'],
  ['speakerSelection', 'speaker-selection'],
  ['storageAccess', 'storage-access'],
  ['windowManagement', 'window-management'],
];

export class PageSession extends CompleteEmitter {
  static defaultUserAgent = '';
  readonly pages = new Set<Contents>();
  readonly protocol = makeProtocol();
  readonly cookies = complete('cookies', {
    get: async ({ url, name }: { url?: string; name?: string } = {}): Promise<Cookie[]> => {
      const { chromium } = await running;
      const { cookies } = await chromium.root.send('Storage.getCookies', await this.scope());
      // The comparison below puts a dot before both names, so that only whole labels match: a
      // cookie of `example.com` fits the host `music.example.com`, but not `badexample.com`.
      // Without a `url`, cookies of all hosts pass.
      const host = url && new URL(url).hostname;
      return cookies
        .filter((cookie) => !name || cookie.name === name)
        .filter((cookie) => !host || `.${host}`.endsWith(`.${cookie.domain.replace(/^\./, '')}`))
        .map(({ sameSite, expires, ...cookie }) => ({
          ...cookie,
          expirationDate: expires,
          sameSite: sameSite === 'Strict' ? 'strict' : sameSite === 'None' ? 'no_restriction' : 'lax',
        }));
    },
  });
  /** Chromium's own profile for the default session, one in memory for each other. */
  private context: Promise<string> | undefined;
  private userAgent = '';
  devicePermission: DevicePermission | null = null;
  displayMedia: DisplayMedia | null = null;
  private permissionRequest: PermissionRequest | null = null;
  private permissionCheck: PermissionCheck | null = null;

  constructor(private readonly partition: string) {
    super('session', ['select-serial-port', 'serial-port-added', 'serial-port-removed', 'select-usb-device']);
  }

  setDevicePermissionHandler(handler: DevicePermission | null): void {
    this.devicePermission = handler;
  }
  setDisplayMediaRequestHandler(handler: DisplayMedia | null): void {
    this.displayMedia = handler;
  }
  setPermissionRequestHandler(handler: PermissionRequest | null): void {
    this.permissionRequest = handler;
  }
  setPermissionCheckHandler(handler: PermissionCheck | null): void {
    this.permissionCheck = handler;
  }

  /** Chromium must know its answers before a page asks, so the program's hooks are asked about all in advance. */
  async grantPermissions(contents: Contents, address: string): Promise<void> {
    const { chromium } = await running;
    const scope = await this.scope();
    // Without any hook, all listed permissions are granted, and as no origin is named, they hold
    // for each origin in the scope.
    if (!this.permissionRequest && !this.permissionCheck) {
      await chromium.root.send('Browser.grantPermissions', {
        permissions: permissionNames.map(([type]) => type),
        ...scope,
      });
      return;
    }
    // The `origin` of a file address is the string `null`, which names no origin to grant to.
    const origin = new URL(address).protocol === 'file:' ? 'file:///' : new URL(address).origin;
    // All names are asked about at once, and the grant waits for the slowest. A request handler
    // must therefore call back for each name, or the document whose reply `Requests` holds back
    // never arrives.
    const allowed = await Promise.all(
      permissionNames.map(async ([type, name]) => {
        // `media` is asked about twice, once for the microphone and once for the camera.
        const isGranted = await this.isGranted(contents, name, origin);
        return isGranted ? [type] : [];
      }),
    );
    // Chromium refuses the types that the list leaves out, so the command is needed even when
    // nothing is allowed.
    await chromium.root.send('Browser.grantPermissions', { permissions: allowed.flat(), origin, ...scope });
  }

  private async isGranted(contents: Contents, name: string, origin: string): Promise<boolean> {
    const details = { requestingUrl: origin, isMainFrame: true };
    // The check comes first, and its refusal is final: the request handler is then not asked. A
    // session with a check alone grants whatever passes it.
    if (
      this.permissionCheck &&
      !this.permissionCheck(contents as never, name as never, origin, details as never)
    ) {
      return false;
    }
    const { permissionRequest } = this;
    if (!permissionRequest) return true;
    // The handler gets `resolve` as its callback, so the answer may come later.
    return new Promise((resolve) =>
      permissionRequest(contents as never, name as never, resolve, details as never),
    );
  }

  /**
   * Made to be spread into the parameters of a command. The empty object leaves `browserContextId`
   * out, which means Chromium's default context.
   */
  async scope(): Promise<{ browserContextId?: string }> {
    if (!this.partition) return {};
    // Keeps the promise rather than its result, so that callers who come before the context exists
    // share it instead of each creating one.
    this.context ??= running.then(async ({ chromium }) => {
      const { browserContextId } = await chromium.root.send('Target.createBrowserContext');
      return browserContextId;
    });
    return { browserContextId: await this.context };
  }

  /** Takes addresses only; those of own schemes are answered here as well. */
  fetch: typeof fetch = (input, options) => {
    const address = String(input);
    const own = this.protocol.answering(address);
    // An unchanged address belongs to no own scheme, or `addresses` has not yet set up the
    // loopback server; either way it goes to Chromium. A changed one is an http address on this
    // machine, which Node's `fetch` can reach.
    return own === address ? chromiumFetch(address, options) : fetch(own, options);
  };

  /** Forgets what the open pages' origins have stored. */
  async clearStorageData({ storages = ['all'] }: { storages?: string[] } = {}): Promise<void> {
    // Electron's names on the left, Chromium's on the right. Names not listed pass as they are:
    // `cookies` and `localstorage` become `cookies,local_storage`.
    const names: Record<string, string> = {
      cachestorage: 'cache_storage',
      filesystem: 'file_systems',
      indexdb: 'indexeddb',
      localstorage: 'local_storage',
      serviceworkers: 'service_workers',
      shadercache: 'shader_cache',
    };
    const types = storages.map((storage) => names[storage] ?? storage).join(',');
    // Works through the open pages, so with none open nothing is cleared.
    await Promise.all([...this.pages].map((page) => page.clearStorage(types)));
  }
  async clearCache(): Promise<void> {
    // The pages of a session share one cache, so the first page is enough to carry the command.
    // Without a page, nothing happens.
    const [page] = this.pages;
    page?.tell('Network.clearBrowserCache');
  }

  /**
   * The default is read at each call, so a later change of it reaches sessions that have no user
   * agent of their own.
   */
  getUserAgent = (): string => this.userAgent || PageSession.defaultUserAgent;
  setUserAgent(userAgent: string): void {
    this.userAgent = userAgent;
    for (const page of this.pages) page.setUserAgent(userAgent);
  }
}

const sessions = new Map<string, PageSession>();

/**
 * The same partition yields the same object, so handlers set through one lookup hold for the next.
 */
function fromPartition(partition: string): PageSession {
  const known = sessions.get(partition) ?? new PageSession(partition);
  sessions.set(partition, known);
  return known;
}

export const session = complete('session', {
  get defaultSession(): PageSession {
    return fromPartition('');
  },
  fromPartition,
});
