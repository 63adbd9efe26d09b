// A program's own schemes. A loopback server asks the registered handlers; the pages' scripts and policies are
// adjusted so that nobody notices the detour.
import { randomUUID } from 'node:crypto';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { ReadableStream as WebStream } from 'node:stream/web';
import type { CustomScheme, Protocol as ElectronProtocol } from 'electron';
import { complete } from './complete';

type Handler = Parameters<ElectronProtocol['handle']>[1];

/** The schemes of all sessions, declared before the program is ready. */
const privileged = new Set<string>();

/** Who knows a session's secret path reaches its handlers: pages of that session only. */
const protocols = new Map<string, Protocol>();

let listening: Promise<string> | undefined;
function loopback(): Promise<string> {
  listening ??= new Promise((resolve) => {
    const server = createServer((request, response) => {
      const [, secret = ''] = (request.url ?? '').split('/', 2);
      const protocol = protocols.get(secret);
      if (protocol) protocol.answer(request, response);
      else response.writeHead(404).end();
    });
    server.keepAliveTimeout = 60_000;
    server.listen(0, '127.0.0.1', () =>
      resolve(`http://127.0.0.1:${(server.address() as AddressInfo).port}`),
    );
    server.unref();
  });
  return listening;
}

class Protocol implements Pick<ElectronProtocol, 'handle' | 'unhandle' | 'isProtocolHandled'> {
  private readonly secret = randomUUID();
  private readonly handlers = new Map<string, Handler>();
  private base = '';

  constructor() {
    protocols.set(this.secret, this);
  }

  handle(scheme: string, handler: Handler): void {
    if (this.handlers.has(scheme)) throw new Error(`Failed to register protocol: ${scheme}`);
    this.handlers.set(scheme, handler);
  }

  unhandle(scheme: string): void {
    if (!this.handlers.delete(scheme)) throw new Error(`Failed to unregister protocol: ${scheme}`);
  }

  isProtocolHandled(scheme: string): boolean {
    return this.handlers.has(scheme) || ['http', 'https', 'file', 'data', 'blob'].includes(scheme);
  }

  registerSchemesAsPrivileged(schemes: CustomScheme[]): void {
    for (const { scheme } of schemes) privileged.add(scheme);
  }

  private schemes(): string[] {
    return [...new Set([...privileged, ...this.handlers.keys()])];
  }

  /** Each own scheme with the address that answers for it. */
  async addresses(): Promise<[scheme: string, address: string][]> {
    const schemes = this.schemes();
    if (schemes.length) this.base = `${await loopback()}/${this.secret}/`;
    return schemes.map((scheme) => [`${scheme}:`, `${this.base}${scheme}/`]);
  }

  /** `kavoron-media://track/1` → `http://127.0.0.1:…/track/1`; other addresses stay as they are. */
  answering(address: string): string {
    const [scheme = '', rest] = address.split('://', 2);
    return this.base && (this.handlers.has(scheme) || privileged.has(scheme))
      ? `${this.base}${scheme}/${rest}`
      : address;
  }

  original(address: string): string {
    if (!this.base || !address.startsWith(this.base)) return address;
    return address.slice(this.base.length).replace('/', '://');
  }

  /** Where a policy allows one of the schemes, it must allow the detour too. */
  allowIn(policy: string): string {
    if (!this.base) return policy;
    return this.schemes().reduce(
      (text, scheme) => text.replaceAll(`${scheme}:`, `${scheme}: ${new URL(this.base).origin}`),
      policy,
    );
  }

  async answer(incoming: IncomingMessage, outgoing: ServerResponse): Promise<void> {
    const address = this.original(new URL(incoming.url ?? '', this.base).href);
    const origin = incoming.headers.origin ?? '*';
    const crossOrigin = { 'access-control-allow-origin': origin, 'access-control-expose-headers': '*' };
    if (incoming.method === 'OPTIONS') {
      const allowed = { 'access-control-allow-headers': '*, range', 'access-control-allow-methods': '*' };
      outgoing.writeHead(204, { ...crossOrigin, ...allowed }).end();
      return;
    }
    try {
      const handler = this.handlers.get(address.slice(0, address.indexOf(':')));
      if (!handler) throw new Error('ERR_UNKNOWN_URL_SCHEME');
      const response = await handler(toRequest(address, incoming));
      if (response.type === 'error') {
        outgoing.destroy();
        return;
      }
      const body = response.body ? Readable.fromWeb(response.body as WebStream) : Readable.from([]);
      const headers = { ...Object.fromEntries(response.headers), ...crossOrigin };
      const asked = askedByPlayer(incoming);
      if (asked === undefined || response.status === 206) {
        outgoing.writeHead(response.status, response.statusText || undefined, headers);
      } else startAt(asked, headers, outgoing);
      await pipeline(body, outgoing);
    } catch (error) {
      // A page that has left what it asked for is no failure.
      if (!outgoing.destroyed) console.error(`${address} could not be answered:`, error);
      // A page sees a network error, as with a handler of Electron's that fails.
      outgoing.destroy();
    }
  }
}

/** The position from which a media element wants the file, if it is one that asks. */
function askedByPlayer({ headers }: IncomingMessage): number | undefined {
  if (!['audio', 'video'].includes(String(headers['sec-fetch-dest']))) return undefined;
  return Number(/bytes=(\d+)-/.exec(headers.range ?? '')?.[1] ?? 0);
}

/**
 * Of an own scheme, a media element takes any answer for the file from the asked position on, whatever its status says.
 * Here it asks by http, where only a whole file goes without a fitting status: so it gets one, and skips its beginning.
 */
function startAt(position: number, headers: Record<string, string>, outgoing: ServerResponse): void {
  const { 'content-length': length, 'content-range': _, ...others } = headers;
  outgoing.writeHead(200, {
    ...others,
    ...(length && { 'content-length': String(position + Number(length)) }),
    'accept-ranges': 'bytes',
  });
  outgoing.write(Buffer.alloc(position));
}

/** Its signal never fires: when the page leaves what it asked for, only the body of the reply is cancelled. */
function toRequest(address: string, incoming: IncomingMessage): Request {
  const headers = new Headers();
  for (const [name, value] of Object.entries(incoming.headers)) {
    if (typeof value === 'string' && !['host', 'connection'].includes(name)) headers.set(name, value);
  }
  const hasBody = incoming.method !== 'GET' && incoming.method !== 'HEAD';
  const body = hasBody ? { body: Readable.toWeb(incoming) as ReadableStream, duplex: 'half' as const } : {};
  return new Request(address, { method: incoming.method ?? 'GET', headers, ...body });
}

export type PageProtocol = Protocol;
export const makeProtocol = (): Protocol => complete('protocol', new Protocol());
