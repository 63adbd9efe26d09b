/** The one way by which the page asks the central server. */
import { messageOf } from '../../shared/message-of';
import { page, provide } from './page';
import { authToken } from './session';

/** What every route answers; `error` is a German text for the user. */
export interface ReplyRecord {
  ok: boolean;
  error?: string;
}
/** A server's answer may lack any field. */
export type Reply<Fields = unknown> = ReplyRecord & Partial<Fields>;

export interface RequestOptions {
  /** GET without a body, POST with one, unless given. */
  method?: 'GET' | 'POST' | 'DELETE';
  /** Sent as JSON. */
  json?: unknown;
  /** Sent as raw bytes. */
  bytes?: Blob | ArrayBuffer;
  /** The bearer token, for the few requests that don't send the stored one; null sends none. */
  token?: string | null;
}

/** There was no answer, or one that is not JSON: a connection that failed, a proxy's error page. */
export class RequestFailed extends Error {
  override name = 'RequestFailed';

  constructor(
    cause: unknown,
    /** The reply's status, or 0 when there was no reply. */
    readonly status: number,
  ) {
    super(messageOf(cause), { cause });
  }
}

declare module './page' {
  interface PageOperations {
    /** Answers whatever JSON came, also with an error status; fails with `RequestFailed` when none came. */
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

/** A path with encoded values: route`/api/library/${name}`. */
export function route(strings: TemplateStringsArray, ...values: (string | number)[]): string {
  return String.raw({ raw: strings }, ...values.map((value) => encodeURIComponent(value)));
}

async function request<Fields>(path: string, options: RequestOptions = {}): Promise<Reply<Fields>> {
  const { json, bytes, token } = options;
  const body = json === undefined ? bytes : JSON.stringify(json);
  const headers =
    token === undefined ? authHeader() : token === null ? {} : { Authorization: `Bearer ${token}` };
  let status = 0;
  try {
    const response = await fetch(API_BASE + path, {
      method: options.method ?? (body === undefined ? 'GET' : 'POST'),
      headers: json === undefined ? headers : { ...headers, 'Content-Type': 'application/json' },
      ...(body !== undefined && { body }),
    });
    status = response.status;
    const reply = await response.json();
    if (!(reply instanceof Object)) throw new SyntaxError('The reply is not valid JSON of a record');
    return reply;
  } catch (failure) {
    throw new RequestFailed(failure, status);
  }
}
provide(page, { request });

/**
 * Requests of a feature that has a module of its own on the server: they never fail, but answer `ok: false` with a
 * text that says what is wrong. `status` tells a caller that falls back to an older route.
 */
export function serverModule(name: string, unreadable = 'Server nicht erreichbar') {
  return async <Fields>(
    path: string,
    options?: RequestOptions,
  ): Promise<Reply<Fields> & { status?: number }> => {
    try {
      return await page.request<Fields>(path, options);
    } catch (failure) {
      const status = failure instanceof RequestFailed ? failure.status : 0;
      const isOld = status === 404 || status === 405;
      const error = isOld ? `Server-Update nötig (${name})` : status ? unreadable : 'Server nicht erreichbar';
      return { ok: false, error, status } as Reply<Fields> & { status: number };
    }
  };
}
