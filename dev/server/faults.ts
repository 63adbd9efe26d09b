/** What can be made to go wrong on a route while the server runs. */

import { type Content, jsonContent, textContent } from './content';
import { type Fields, Refusal } from './routing';

export interface Fault {
  /** Milliseconds before the answer. */
  delay?: number;
  /** Answers this status instead of doing the work. */
  status?: number;
  /** The text for the user that comes with the status. */
  error?: string;
  /** An error page instead of JSON, as a proxy sends it. */
  html?: boolean;
  /** Breaks the connection in the middle of the body. */
  cut?: boolean;
  /** The server is too old to know the route: it answers as for any unknown address. */
  missing?: boolean;
  /** Answers the status while the request's body still comes, and hangs up, as servers do with too large uploads. */
  early?: boolean;
  /** Reads only so many bytes of an upload in a second. */
  uploadRate?: number;
  /** Sends only so many bytes of a reply in a second. */
  replyRate?: number;
  /** How many requests it strikes; without it, all until it is lifted. */
  times?: number;
}

/** Stands for every route under /api/. */
const EVERY_ROUTE = '*';

/** What the server says to an address that it doesn't know. */
export const unknownContent = (): Content => textContent('Not Found', 'text/plain', 404);

/** The first two parts of a route's path, by which the server's modules go: '/api/friends'. */
const moduleOf = (route: string): string => route.replace(/^\w+ (\/[^/]*\/[^/]*).*/, '$1');

export class Faults {
  readonly active = new Map<string, Fault>();

  /** What can fail: everything, a module, or one route. */
  readonly places: readonly string[];

  constructor(routeNames: readonly string[]) {
    this.places = [EVERY_ROUTE, ...new Set(routeNames.map(moduleOf)), ...routeNames];
  }

  /** Strikes a route ('GET /api/library/file/:name'), a module ('/api/library') or '*'. The result lifts the fault. */
  set(place: string, fault: Fault): () => void {
    if (!this.places.includes(place)) throw new Error(`The practice server has no route "${place}".`);
    const own = { ...fault };
    this.active.set(place, own);
    return () => {
      if (this.active.get(place) === own) this.active.delete(place);
    };
  }

  /** The fault that strikes this request, counted. */
  strike(route: string): Fault | undefined {
    const key = [route, moduleOf(route)].find((place) => this.active.has(place)) ?? EVERY_ROUTE;
    const fault = this.active.get(key);
    if (fault?.times !== undefined) {
      fault.times -= 1;
      if (fault.times <= 0) this.active.delete(key);
    }
    return fault;
  }
}

/** Reads a fault from a form, from JSON or from the command line; one without any content lifts the route's fault. */
export function readFault(body: Fields): Fault | undefined {
  const [delay, status, times] = [body.number('delay'), body.number('status'), body.number('times')];
  const [uploadRate, replyRate] = [body.number('uploadRate'), body.number('replyRate')];
  if (status !== 0 && (status < 200 || status > 599)) throw new Refusal('A status lies between 200 and 599');
  const error = body.text('error');
  const fault: Fault = {
    ...(delay > 0 ? { delay } : {}),
    ...(status > 0 ? { status } : {}),
    ...(error ? { error, status: status || 500 } : {}),
    ...(body.flag('html') ? { html: true } : {}),
    ...(body.flag('cut') ? { cut: true } : {}),
    ...(body.flag('missing') ? { missing: true } : {}),
    ...(body.flag('early') ? { early: true, status: status || 413 } : {}),
    ...(uploadRate > 0 ? { uploadRate } : {}),
    ...(replyRate > 0 ? { replyRate } : {}),
  };
  if (Object.keys(fault).length === 0) return undefined;
  return times > 0 ? { ...fault, times } : fault;
}

/** The error reply that a fault asks for, if it does. */
export function faultyContent({ status, error, html, missing }: Fault): Content | undefined {
  if (missing) return unknownContent();
  if (html) {
    return textContent(
      '<!doctype html><title>Fehler</title><h1>502 Bad Gateway</h1>',
      'text/html',
      status ?? 502,
    );
  }
  if (status === undefined) return undefined;
  return jsonContent({ ok: false, ...(error ? { error } : {}) }, status);
}
