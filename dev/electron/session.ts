// What pages of one profile share: schemes, request rewriting, permissions, user agent.
import type {
  Cookie,
  Session as ElectronSession,
  OnBeforeSendHeadersListenerDetails,
  OnHeadersReceivedListenerDetails,
} from 'electron';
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

type Filter = { urls: string[] };
type Rewrite<Details, Response> = (details: Details, callback: (response: Response) => void) => void;
type HeaderRecord = Record<string, string | string[]>;
type BeforeSend = Rewrite<
  OnBeforeSendHeadersListenerDetails,
  { cancel?: boolean; requestHeaders?: HeaderRecord }
>;
type Received = Rewrite<
  OnHeadersReceivedListenerDetails,
  { cancel?: boolean; responseHeaders?: HeaderRecord; statusLine?: string }
>;

/** One hook of the web requests, with the addresses it wants to see. */
export class Hook<Listener> {
  urls: string[] = [];
  listener: Listener | undefined;

  /** Takes Electron's two forms: a listener, or a filter and a listener; null takes the hook away. */
  set = (filter: Filter | Listener | null, listener?: Listener | null): void => {
    const hasFilter = typeof filter === 'object' && filter !== null;
    this.urls = hasFilter ? (filter as Filter).urls : ['<all_urls>'];
    this.listener = (hasFilter ? listener : (filter as Listener | null)) ?? undefined;
    this.onChange();
  };

  constructor(private readonly onChange: () => void) {}

  /** The protocol's patterns know only the asterisk, so these catch a little more than `wants` lets through. */
  patterns(): string[] {
    if (!this.listener) return [];
    return this.urls.map((url) =>
      url.replace('<all_urls>', '*').replace(/^[^:]+:\/\/(\*\.)?([^/]*)/, '*$2*'),
    );
  }

  wants(address: string): boolean {
    return this.listener !== undefined && this.urls.some((url) => matches(url, address));
  }
}

/** Chromium's match patterns: `*://*.example.org/path/*` also means example.org itself. */
function matches(pattern: string, address: string): boolean {
  if (pattern === '<all_urls>') return true;
  const [, scheme = '*', host = '*', path = '/*'] = /^([^:]+):\/\/([^/]*)(\/.*)?$/.exec(pattern) ?? [];
  const url = new URL(address);
  const text = (part: string): string => part.replace(/[.+?^${}()|[\]\\]/g, '\\$&').replaceAll('*', '.*');
  const hostText = host.startsWith('*.') ? `(.*\\.)?${text(host.slice(2))}` : text(host);
  const schemeFits = scheme === '*' ? /^(https?|wss?):$/.test(url.protocol) : `${scheme}:` === url.protocol;
  const hostFits = new RegExp(`^${hostText}$`).test(host.includes(':') ? url.host : url.hostname);
  return schemeFits && hostFits && new RegExp(`^${text(path)}$`).test(url.pathname + url.search);
}

export class PageSession extends CompleteEmitter {
  static defaultUserAgent = '';
  readonly pages = new Set<Contents>();
  readonly protocol = makeProtocol();
  readonly beforeSendHeaders = new Hook<BeforeSend>(() => this.watchRequests());
  readonly headersReceived = new Hook<Received>(() => this.watchRequests());
  readonly webRequest = complete('webRequest', {
    onBeforeSendHeaders: this.beforeSendHeaders.set,
    onHeadersReceived: this.headersReceived.set,
  });
  readonly cookies = complete('cookies', {
    get: async ({ url, name }: { url?: string; name?: string } = {}): Promise<Cookie[]> => {
      const { chromium } = await running;
      const { cookies } = await chromium.root.send('Storage.getCookies', await this.scope());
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
    if (!this.permissionRequest && !this.permissionCheck) {
      await chromium.root.send('Browser.grantPermissions', {
        permissions: permissionNames.map(([type]) => type),
        ...scope,
      });
      return;
    }
    const origin = new URL(address).protocol === 'file:' ? 'file:///' : new URL(address).origin;
    const allowed = await Promise.all(
      permissionNames.map(async ([type, name]) => {
        const isGranted = await this.isGranted(contents, name, origin);
        return isGranted ? [type] : [];
      }),
    );
    await chromium.root.send('Browser.grantPermissions', { permissions: allowed.flat(), origin, ...scope });
  }

  private async isGranted(contents: Contents, name: string, origin: string): Promise<boolean> {
    const details = { requestingUrl: origin, isMainFrame: true };
    if (
      this.permissionCheck &&
      !this.permissionCheck(contents as never, name as never, origin, details as never)
    ) {
      return false;
    }
    const { permissionRequest } = this;
    if (!permissionRequest) return true;
    return new Promise((resolve) =>
      permissionRequest(contents as never, name as never, resolve, details as never),
    );
  }

  private watchRequests(): void {
    for (const page of this.pages) page.watchRequests();
  }

  async scope(): Promise<{ browserContextId?: string }> {
    if (!this.partition) return {};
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
    return own === address ? chromiumFetch(address, options) : fetch(own, options);
  };

  /** Forgets what the open pages' origins have stored. */
  async clearStorageData({ storages = ['all'] }: { storages?: string[] } = {}): Promise<void> {
    const names: Record<string, string> = {
      cachestorage: 'cache_storage',
      filesystem: 'file_systems',
      indexdb: 'indexeddb',
      localstorage: 'local_storage',
      serviceworkers: 'service_workers',
      shadercache: 'shader_cache',
    };
    const types = storages.map((storage) => names[storage] ?? storage).join(',');
    await Promise.all([...this.pages].map((page) => page.clearStorage(types)));
  }
  async clearCache(): Promise<void> {
    const [page] = this.pages;
    page?.tell('Network.clearBrowserCache');
  }

  getUserAgent = (): string => this.userAgent || PageSession.defaultUserAgent;
  setUserAgent(userAgent: string): void {
    this.userAgent = userAgent;
    for (const page of this.pages) page.setUserAgent(userAgent);
  }
}

const sessions = new Map<string, PageSession>();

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
