/**
 * How the page asks the central server. For each need there is one way:
 *
 * - `page.request` answers what the server said, and fails when it said nothing: for callers who must tell the two
 *   apart. A failure that nobody catches shows as a lost connection.
 * - `serverModule` makes the request function of a feature with routes of its own. It never fails: whatever went wrong,
 *   the answer's `error` says it to the user.
 * - `requestQuietly` never fails either, and says nothing or always the same: for reports, for what is nice to have, and
 *   for features with a text of their own.
 * - `requestBytes` fetches a picture or a file.
 *
 * Whoever needs the list in an answer reads it with `withList`. The operations in `API` are made of these functions too;
 * new routes don't belong there, for it holds what phone apps do in the server's place and what features put layers on.
 */
import { messageOf } from '../../shared/message-of';
import { page, provide } from './page';
import { authToken, tellRefusedToken } from './session';
import { upload } from './upload';

/** What every route answers; `error` is a German text for the user. */
export interface ReplyRecord {
  ok: boolean;
  error?: string;
  /** The answer's HTTP status; 0 when the server gave none. Missing where no server was asked. */
  httpStatus?: number;
  /** Stands in place of an answer that didn't come or can't be read: the server may have done it all the same. */
  unanswered?: true;
}
/** A server's answer may lack any field. */
export type Reply<Fields = unknown> = ReplyRecord & Partial<Fields>;

/** `signal` aborts the request; with `keepalive` it outlives the page. */
export interface RequestOptions extends Pick<RequestInit, 'signal' | 'keepalive' | 'cache'> {
  /** After so many milliseconds the request fails, as if there were no connection. */
  timeLimit?: number;
  /** GET without a body, POST with one, unless given. */
  method?: 'GET' | 'POST' | 'DELETE';
  /** Sent as JSON. */
  json?: unknown;
  /** Sent as raw bytes. */
  bytes?: Blob | ArrayBuffer;
  /** Sent besides the bearer token and the type of JSON. */
  headers?: Readonly<Record<string, string>>;
  /** The bearer token, for the few requests that don't send the stored one; null sends none. */
  token?: string | null;
  /** Hears how much of the body has been sent, from 0 to 1. */
  onProgress?(share: number): void;
}

/** There was no answer, or one that can't be read: a connection that failed or broke, a proxy's error page. */
export class RequestFailed extends Error {
  override name = 'RequestFailed';

  constructor(
    cause: unknown,
    /** The answer's status, or 0 when there was none. */
    readonly status = 0,
  ) {
    // By these words the page's failure display knows a lost connection, whatever the browser says of it.
    super(`Network error (${status || 'no answer'}): ${messageOf(cause)}`, { cause });
  }
}

declare module './page' {
  interface PageOperations {
    /**
     * Answers whatever JSON came, also with an error status; fails with `RequestFailed` when none came, and with an
     * `AbortError` when the caller has aborted it.
     */
    request<Fields = unknown>(path: string, options?: RequestOptions): Promise<Reply<Fields>>;
  }
}

/** The server's base address, without a trailing slash. */
export const API_BASE = window.KavoronConfig?.serverAddress ?? '';

/** The header that tells the server who asks; empty when signed out. */
export function authHeader(): Record<string, string> {
  const token = authToken();
  return token ? { Authorization: `Bearer ${token}` } : {};
}

/** Some names hold half a character, which has no code of its own: the usual sign for an unknown one takes its place. */
const HALF_CHARACTER = /\p{Surrogate}/gu;

/** A path with encoded values: route`/api/library/${name}`. */
export function route(strings: TemplateStringsArray, ...values: (string | number)[]): string {
  const texts = values.map((value) => String(value).replace(HALF_CHARACTER, '\ufffd'));
  return String.raw({ raw: strings }, ...texts.map(encodeURIComponent));
}

const methodOf = ({ method, json, bytes }: RequestOptions) =>
  method ?? (json === undefined && bytes === undefined ? 'GET' : 'POST');

function send(path: string, options: RequestOptions): Promise<Response> {
  const { method: _, json, bytes, headers, token, onProgress, timeLimit, signal, ...rest } = options;
  const body = json === undefined ? bytes : JSON.stringify(json);
  const ends = [signal ?? [], timeLimit ? AbortSignal.timeout(timeLimit) : []].flat();
  const request: RequestInit = {
    ...rest,
    ...(ends.length > 0 && { signal: AbortSignal.any(ends) }),
    method: methodOf(options),
    headers: {
      ...(token === undefined ? authHeader() : token !== null && { Authorization: `Bearer ${token}` }),
      ...(json !== undefined && { 'Content-Type': 'application/json' }),
      ...headers,
    },
    ...(body !== undefined && { body }),
  };
  return onProgress ? upload(API_BASE + path, request, onProgress) : fetch(API_BASE + path, request);
}

/** Sends a request and reads its answer. */
async function ask<Answer>(
  path: string,
  options: RequestOptions,
  read: (response: Response) => Promise<Answer>,
): Promise<Answer> {
  let status = 0;
  try {
    const response = await send(path, options);
    status = response.status;
    return await read(response);
  } catch (failure) {
    if (failure instanceof DOMException && failure.name === 'AbortError') throw failure;
    throw new RequestFailed(failure, status);
  }
}

/** By this text too the server says that a sign-in is no longer valid. */
const NOBODY = 'Nicht angemeldet';
const isNobody = ({ ok, httpStatus, error }: ReplyRecord) => !ok && (httpStatus === 401 || error === NOBODY);

async function askForRecord<Fields>(path: string, options: RequestOptions): Promise<Reply<Fields>> {
  const token = authToken();
  // The browser's cache would have equal requests wait for each other. What passes it by, the browser asks the server's
  // leave for each time: changes, which are never cached, can do without that.
  const cache = methodOf(options) === 'GET' ? 'no-store' : 'default';
  const reply = await ask(path, { cache, ...options }, async (response) => {
    const record = await response.json();
    if (!(record instanceof Object) || Array.isArray(record))
      throw new SyntaxError('The answer is no record');
    return { ...record, httpStatus: response.status };
  });
  if (options.token === undefined && isNobody(reply)) tellRefusedToken(token);
  return reply;
}

/** What is being asked, by token and path: who asks for the same meanwhile gets the same answer. */
const running = new Map<string, Promise<ReplyRecord>>();
/** One that takes longer may never be answered. */
const LONGEST_SHARED = 10_000;

function share(path: string): Promise<ReplyRecord> {
  const key = `${authToken()} ${path}`;
  const same = running.get(key);
  if (same) return same;
  const request = askForRecord(path, {});
  const forget = () => running.get(key) === request && running.delete(key);
  running.set(key, request);
  request.then(forget, forget);
  setTimeout(forget, LONGEST_SHARED);
  return request;
}

provide(page, {
  async request<Fields>(path: string, options: RequestOptions = {}) {
    if (Object.keys(options).length === 0) return { ...(await share(path)) } as Reply<Fields>;
    try {
      return await askForRecord<Fields>(path, options);
    } finally {
      // After a change, what was asked before it may be out of date.
      if (methodOf(options) !== 'GET') running.clear();
    }
  },
});

/** Fails like `page.request`, and also when the server refuses. */
export function requestBytes(path: string, options: RequestOptions = {}): Promise<Blob> {
  return ask(path, options, (response) => {
    if (!response.ok) throw new Error('The server refused');
    return response.blob();
  });
}

/** The answer in place of one that didn't come. An error page that blames the request is a refusal. */
function refusal(failure: unknown) {
  const httpStatus = failure instanceof RequestFailed ? failure.status : 0;
  const isRefused = httpStatus >= 400 && httpStatus < 500;
  return { ok: false, httpStatus, ...(!isRefused && { unanswered: true as const }) };
}

/** `error` is the text for the user when no answer comes. */
export async function requestQuietly<Fields = unknown>(
  path: string,
  options?: RequestOptions,
  error?: string,
): Promise<Reply<Fields>> {
  try {
    return await page.request<Fields>(path, options);
  } catch (failure) {
    return { ...refusal(failure), ...(error && { error }) } as Reply<Fields>;
  }
}

const UNREACHABLE = 'Server nicht erreichbar';

/**
 * How a change went. Without an answer the server may have made it all the same: `isMade` looks at what is there by now,
 * and may fail as the change may.
 */
export async function outcomeOf(
  change: Promise<ReplyRecord>,
  isMade: () => Promise<boolean>,
): Promise<ReplyRecord> {
  const reply = await change.catch(refusal);
  if (!reply.unanswered) return reply;
  const isDone = await isMade().catch(() => false);
  return isDone ? { ok: true } : { error: UNREACHABLE, ...reply };
}

/** Whether the server doesn't know the route, because it is older than this program. Callers then do without it. */
export const lacksRoute = ({ httpStatus }: ReplyRecord) => httpStatus === 404 || httpStatus === 405;

/** Statuses that say nothing of what was asked: nobody is signed in, or the server is busy or away. */
const NOT_NOW = [401, 429, 502, 503, 504];

/** Whether the same request may succeed later, without the user doing anything about it. */
export const mayWorkLater = ({ ok, unanswered, httpStatus = 0 }: ReplyRecord) =>
  !ok && (unanswered === true || NOT_NOW.includes(httpStatus));

/** Whether the reply says nothing of what was asked, also since the server has failed at it. Polls wait for the next one. */
export const isNoNews = (reply: ReplyRecord) => mayWorkLater(reply) || (reply.httpStatus ?? 0) >= 500;

/** What a module's requests say where the server gives no text. */
interface ModuleTexts {
  /** There was no answer. */
  offline?: string;
  /** The answer can't be read. */
  unreadable?: string | ((status: number) => string);
  /** The server doesn't know the route. */
  missing?: string;
  /** For a single status, such as 413 when a file is too large. */
  [status: number]: string;
}

/** The request function of a feature that has a module of its own on the server, such as "kavoron_chat". */
export function serverModule(name: string, texts: ModuleTexts = {}) {
  const {
    offline = UNREACHABLE,
    unreadable = UNREACHABLE,
    missing = `Server-Update nötig (${name})`,
  } = texts;

  /** What the status says by itself. */
  const textOf = (reply: ReplyRecord) =>
    texts[reply.httpStatus ?? 0] ?? (lacksRoute(reply) ? missing : undefined);

  return async <Fields>(path: string, options?: RequestOptions): Promise<Reply<Fields>> => {
    try {
      const reply = await page.request<Fields>(path, options);
      const error = reply.ok || reply.error ? undefined : textOf(reply);
      return error ? { ...reply, error } : reply;
    } catch (failure) {
      const reply = refusal(failure);
      const { httpStatus } = reply;
      const other = typeof unreadable === 'string' ? unreadable : unreadable(httpStatus);
      return { ...reply, error: textOf(reply) ?? (httpStatus ? other : offline) } as Reply<Fields>;
    }
  };
}
