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
  /** How many requests it strikes; without it, all until it is lifted. */
  times?: number;
}

/** Stands for every route under /api/. */
export const EVERY_ROUTE = '*';

export class Faults {
  readonly active = new Map<string, Fault>();

  constructor(readonly routeNames: readonly string[]) {}

  /** The route is a name from a table ('GET /api/library/file/:name') or '*'. The result lifts the fault. */
  set(route: string, fault: Fault): () => void {
    if (route !== EVERY_ROUTE && !this.routeNames.includes(route)) {
      throw new Error(`The practice server has no route "${route}".`);
    }
    const own = { ...fault };
    this.active.set(route, own);
    return () => {
      if (this.active.get(route) === own) this.active.delete(route);
    };
  }

  /** The fault that strikes this request, counted. */
  strike(route: string): Fault | undefined {
    const key = this.active.has(route) ? route : EVERY_ROUTE;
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
  if (status !== 0 && (status < 200 || status > 599)) throw new Refusal('A status lies between 200 and 599');
  const error = body.text('error');
  const fault: Fault = {
    ...(delay > 0 ? { delay } : {}),
    ...(status > 0 ? { status } : {}),
    ...(error ? { error, status: status || 500 } : {}),
    ...(body.flag('html') ? { html: true } : {}),
    ...(body.flag('cut') ? { cut: true } : {}),
  };
  if (Object.keys(fault).length === 0) return undefined;
  return times > 0 ? { ...fault, times } : fault;
}

/** The error reply that a fault asks for, if it does. */
export function faultyContent({ status, error, html }: Fault): Content | undefined {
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
