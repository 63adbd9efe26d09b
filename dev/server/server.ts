/**
 * The practice server: speaks the central server's JSON interface over sample data in memory,
 * and serves the main page as the web player from the same address.
 */

import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import { createServer as createSecureServer } from 'node:https';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { type Content, jsonContent, send } from './content';
import { type Fault, Faults, faultyContent, unknownContent } from './faults';
import { makeCertificate } from './outside/certificate';
import { AMAZON_HOST } from './outside/sign-in';
import { practiceRoutes } from './practice-page';
import { apiRoutes } from './routes/index';
import { Fields, Refusal, type Route } from './routing';
import { webContent } from './web';
import { World } from './world';

export interface PracticeServerOptions {
  /** Without it the system chooses a free one. */
  port?: number | undefined;
  /** The folder of the built page. */
  webRoot?: string | undefined;
  /** Short names of the accounts that exist, for instance ['lena']; all of them without it. */
  accounts?: readonly string[] | undefined;
  /** Faults from the start, by route. */
  faults?: Readonly<Record<string, Fault>> | undefined;
}

export interface PracticeServer {
  /** For instance 'http://127.0.0.1:4780', without a trailing slash. */
  address: string;
  /** With these on its command line, the program finds here what it looks for at other services. */
  switches: readonly string[];
  /** Accounts, sessions and mails, to look into and to change. */
  world: World;
  /** Makes a route ('GET /api/library'), a module ('/api/library') or all ('*') fail or wait; the result ends it. */
  fault(place: string, fault: Fault): () => void;
  stop(): Promise<void>;
}

const BUILT_PAGE = join(import.meta.dirname, '../../out/renderer');
const LARGEST_UPLOAD = 200 * 2 ** 20;

export async function startPracticeServer(options: PracticeServerOptions = {}): Promise<PracticeServer> {
  const world = new World(options.accounts);
  const faults = new Faults(apiRoutes.map(({ name }) => name));
  const routes = [...apiRoutes, ...practiceRoutes(faults)];
  const webRoot = options.webRoot ?? BUILT_PAGE;

  for (const [route, fault] of Object.entries(options.faults ?? {})) faults.set(route, fault);

  const listener = (request: IncomingMessage, response: ServerResponse): void => {
    answer(request, response)
      .catch((error: unknown) => {
        // Players leave in the middle of a song all the time; only what happens before an answer is our fault.
        if (response.headersSent || response.destroyed) throw error;
        return send(request, response, failureContent(error));
      })
      .catch(() => response.destroy());
  };

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    allowOtherOrigins(request, response);
    if (request.method === 'OPTIONS') {
      response.writeHead(204).end();
      return;
    }
    const [path = '/', search = ''] = (request.url ?? '/').split(/\?(.*)/s);
    const segments = decodePath(path);
    const method = request.method === 'HEAD' ? 'GET' : (request.method ?? 'GET');
    const found = findRoute(routes, method, segments);

    const struck = segments[1] === 'api' ? faults.strike(found?.route.name ?? '') : undefined;
    const faulty = struck && faultyContent(struck);
    if (struck?.early && faulty) {
      response.setHeader('Connection', 'close');
      await send(request, response, faulty);
      return;
    }
    const bytes = await readBody(request, struck?.uploadRate);
    if (struck?.delay) await wait(struck.delay);
    const content =
      faulty ??
      (found
        ? await handle(found, request, new URLSearchParams(search), bytes)
        : await page(method, segments, search));
    await send(request, response, content, struck);
  }

  function handle(
    { route, params }: FoundRoute,
    request: IncomingMessage,
    query: URLSearchParams,
    bytes: Buffer,
  ) {
    const token = /^Bearer (.*)$/.exec(request.headers.authorization ?? '')?.[1] ?? query.get('token') ?? '';
    return route.handle({
      world,
      account: world.signedIn(token),
      params,
      query,
      body: readFields(request, bytes),
      bytes,
      headers: request.headers,
      token,
      origin: `http://${request.headers.host ?? ''}`,
    });
  }

  async function page(method: string, segments: readonly string[], search: string): Promise<Content> {
    const isPage = method === 'GET' && segments[1] !== 'api';
    return (isPage && (await webContent(webRoot, segments.join('/'), search))) || unknownContent();
  }

  const certificate = makeCertificate();
  const server = createServer(listener);
  const secureServer = createSecureServer(certificate, listener);
  const port = await listen(server, options.port);
  const securePort = await listen(secureServer);

  return {
    address: `http://127.0.0.1:${port}`,
    switches: [
      `--host-resolver-rules=MAP ${AMAZON_HOST} 127.0.0.1:${securePort}`,
      `--ignore-certificate-errors-spki-list=${certificate.fingerprint}`,
    ],
    world,
    fault: (place, fault) => faults.set(place, fault),
    stop: async () => {
      await Promise.all([server, secureServer].map(close));
    },
  };
}

/** Answers the port; without a wish the system chooses a free one. */
async function listen(server: Server, port = 0): Promise<number> {
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject).listen(port, '127.0.0.1', resolve);
  });
  const place = server.address();
  if (place === null || typeof place === 'string') throw new Error('The practice server has no port.');
  return place.port;
}

function close(server: Server): Promise<void> {
  return new Promise((resolve) => {
    server.close(() => resolve());
    server.closeAllConnections();
  });
}

interface FoundRoute {
  route: Route;
  params: Record<string, string>;
}

function findRoute(
  routes: readonly Route[],
  method: string,
  segments: readonly string[],
): FoundRoute | undefined {
  for (const route of routes) {
    const params = route.match(method, segments);
    if (params) return { route, params };
  }
  return undefined;
}

/** Split before decoding, since a track's name may hold a slash. */
function decodePath(path: string): string[] {
  try {
    return path.split('/').map(decodeURIComponent);
  } catch {
    throw new Refusal('Die Adresse ist nicht lesbar');
  }
}

/** With a rate it reads only so many bytes in a second. */
async function readBody(request: IncomingMessage, rate?: number): Promise<Buffer> {
  const chunks: Buffer[] = [];
  const startedAt = performance.now();
  let size = 0;
  // Destroyed, the request would take the connection along, and the refusal with it.
  for await (const chunk of request.iterator({ destroyOnReturn: false })) {
    size += chunk.length;
    if (size > LARGEST_UPLOAD) throw new Refusal('Die Datei ist zu groß', 413);
    chunks.push(chunk);
    if (rate) await wait(Math.max(0, startedAt + (size / rate) * 1000 - performance.now()));
  }
  return Buffer.concat(chunks);
}

/** The fields of a JSON body or of a form; other bodies have none. */
function readFields(request: IncomingMessage, bytes: Buffer): Fields {
  const type = request.headers['content-type'] ?? '';
  if (type.startsWith('application/x-www-form-urlencoded')) {
    return new Fields(Object.fromEntries(new URLSearchParams(bytes.toString())));
  }
  if (!type.startsWith('application/json') || bytes.length === 0) return new Fields({});
  try {
    const value: unknown = JSON.parse(bytes.toString());
    return new Fields(typeof value === 'object' && value !== null ? { ...value } : {});
  } catch {
    throw new Refusal('Die Anfrage ist kein gültiges JSON');
  }
}

function failureContent(error: unknown): Content {
  if (error instanceof Refusal) return jsonContent({ ok: false, error: error.message }, error.status);
  console.error(error);
  return jsonContent({ ok: false, error: 'Fehler im Übungsserver' }, 500);
}

/** The desktop program's page comes from a file address; its origin is "null", for media elements too. */
function allowOtherOrigins(request: IncomingMessage, response: ServerResponse): void {
  response.setHeader('Access-Control-Allow-Origin', '*');
  response.setHeader('Access-Control-Expose-Headers', 'Accept-Ranges, Content-Length, Content-Range, ETag');
  if (request.method !== 'OPTIONS') return;
  response.setHeader('Access-Control-Allow-Methods', 'GET, HEAD, POST, PUT, DELETE');
  response.setHeader(
    'Access-Control-Allow-Headers',
    request.headers['access-control-request-headers'] ?? '*',
  );
  response.setHeader('Access-Control-Allow-Private-Network', 'true');
  response.setHeader('Access-Control-Max-Age', '600');
}
