/** How a subsystem writes its routes: a table from "METHOD /path/:parameter" to a typed handler. */

import type { IncomingHttpHeaders } from 'node:http';
import type { Account } from './accounts';
import { type Content, jsonContent } from './content';
import type { World } from './world';

/** The names of the parameters in a path: 'GET /api/chat/:id' has 'id'. */
type ParametersOf<Path extends string> = Path extends `${string}/:${infer Rest}`
  ? Rest extends `${infer Name}/${infer More}`
    ? Name | ParametersOf<`/${More}`>
    : Rest
  : never;

export interface Call<Parameter extends string = string, Who = Account> {
  world: World;
  account: Who;
  /** The parameters in the path, decoded. */
  params: Readonly<Record<Parameter, string>>;
  query: URLSearchParams;
  body: Fields;
  /** The body as it came, for uploads. */
  bytes: Buffer;
  headers: IncomingHttpHeaders;
  token: string;
  /** The server's own address as the client knows it, for links in answers. */
  origin: string;
}

/** A plain record is sent as JSON with `ok: true` before its fields. */
export type Answer = Content | Readonly<Record<string, unknown>>;

type Handler<Path extends string, Who> = (call: Call<ParametersOf<Path>, Who>) => Answer | Promise<Answer>;

export interface Route {
  /** As it stands in the table, for instance 'GET /api/library'. */
  name: string;
  /** Fills the parameters from a request, or says that the route doesn't fit. */
  match(method: string, segments: readonly string[]): Record<string, string> | undefined;
  handle(call: Call<string, Account | undefined>): Promise<Content>;
}

/** A handler throws it to answer `ok: false` with a text for the user. */
export class Refusal extends Error {
  constructor(
    message: string,
    readonly status = 400,
  ) {
    super(message);
  }
}

/** The fields of a JSON body; a missing field or one of another type reads as empty. */
export class Fields {
  constructor(readonly record: Readonly<Record<string, unknown>>) {}

  text(name: string): string {
    const value = this.record[name];
    return typeof value === 'string' ? value : '';
  }

  number(name: string): number {
    const value = Number(this.record[name]);
    return Number.isFinite(value) ? value : 0;
  }

  flag(name: string): boolean {
    return this.record[name] === true || this.record[name] === 'true';
  }

  texts(name: string): string[] {
    const value = this.record[name];
    return Array.isArray(value) ? value.filter((entry) => typeof entry === 'string') : [];
  }
}

/** Routes that only a signed-in user may call. */
export function routes<Path extends string>(table: { [P in Path]: Handler<P, Account> }): Route[] {
  return openRoutes<string>(
    Object.fromEntries(
      Object.entries<Handler<string, Account>>(table).map(([name, handler]) => [
        name,
        (call: Call<string, Account | undefined>) => {
          if (!call.account) throw new Refusal('Nicht angemeldet', 401);
          return handler({ ...call, account: call.account });
        },
      ]),
    ),
  );
}

/** Routes that anyone may call, signed in or not. */
export function openRoutes<Path extends string>(
  table: {
    [P in Path]: Handler<P, Account | undefined>;
  },
): Route[] {
  return Object.entries<Handler<string, Account | undefined>>(table).map(([name, handler]) => {
    const [method = '', path = ''] = name.split(' ');
    const pattern = path.split('/');
    return {
      name,
      match(requestMethod, segments) {
        if (requestMethod !== method || segments.length !== pattern.length) return undefined;
        const params: Record<string, string> = {};
        for (const [index, part] of pattern.entries()) {
          const segment = segments[index] ?? '';
          if (part.startsWith(':')) params[part.slice(1)] = segment;
          else if (part !== segment) return undefined;
        }
        return params;
      },
      async handle(call) {
        const answer = await handler(call);
        return isContent(answer) ? answer : jsonContent({ ok: true, ...answer });
      },
    };
  });
}

const isContent = (answer: Answer): answer is Content =>
  'read' in answer && typeof answer.read === 'function';
