// Finds and starts the installed Chromium and speaks the DevTools protocol with it over a pipe.
import { type ChildProcess, spawn } from 'node:child_process';
import { EventEmitter } from 'node:events';
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { setTimeout as wait } from 'node:timers/promises';
import type { Protocol } from '../../node_modules/playwright-core/types/protocol';

export type { Protocol };

type Method = keyof Protocol.CommandParameters;
type Events = Protocol.EventMap;

/** Milliseconds in which the storage of closed pages is written. */
const STORAGE_TIME = 300;

interface Incoming {
  id?: number;
  sessionId?: string;
  method?: keyof Events;
  params?: unknown;
  result?: unknown;
  error?: { message: string };
}

interface Waiting {
  method: string;
  resolve: (result: never) => void;
  reject: (error: Error) => void;
}

/** One conversation: with the browser itself, or with one of its pages. */
export class Target extends EventEmitter<Events> {
  /** Is called when the page has closed. */
  markGone: () => void = () => {};
  readonly gone = new Promise<void>((resolve) => {
    this.markGone = resolve;
  });

  constructor(
    private readonly browser: Chromium,
    readonly sessionId?: string,
  ) {
    super();
    this.setMaxListeners(0);
  }

  send<M extends Method>(
    method: M,
    params?: Protocol.CommandParameters[M],
  ): Promise<Protocol.CommandReturnValues[M]> {
    return this.browser.send(method, params, this.sessionId);
  }

  /** For commands whose page may be gone by now, which then is nobody's trouble. */
  tell<M extends Method>(method: M, params?: Protocol.CommandParameters[M]): void {
    this.send(method, params).catch(() => {});
  }
}

export class Chromium {
  readonly root = new Target(this);
  readonly gone: Promise<void>;
  private readonly process: ChildProcess;
  private readonly toBrowser: Writable;
  private readonly waiting = new Map<number, Waiting>();
  private readonly targets = new Map<string | undefined, Target>([[undefined, this.root]]);
  private lastId = 0;
  private isGone = false;

  /** Chromium runs detached: a signal to our process group must not end it before the program has quit. */
  constructor(switches: string[]) {
    this.process = spawn(findChromium(), switches, {
      detached: true,
      stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
    });
    this.toBrowser = this.process.stdio[3] as Writable;
    this.toBrowser.on('error', () => {});
    this.forwardErrors(this.process.stderr);
    this.listen(this.process.stdio[4] as Readable);
    this.gone = new Promise((resolve) => {
      this.process.once('error', (error) => {
        console.error(`Chromium doesn't start: ${error.message}`);
        resolve();
      });
      this.process.once('exit', () => resolve());
    });
    this.gone.then(() => {
      this.isGone = true;
      for (const { method, reject } of this.waiting.values())
        reject(new Error(`${method}: Chromium is gone`));
      this.waiting.clear();
    });
  }

  target(sessionId: string): Target {
    const known = this.targets.get(sessionId);
    if (known) return known;
    const target = new Target(this, sessionId);
    this.targets.set(sessionId, target);
    return target;
  }

  send<M extends Method>(
    method: M,
    params?: Protocol.CommandParameters[M],
    sessionId?: string,
  ): Promise<Protocol.CommandReturnValues[M]> {
    if (this.isGone) return Promise.reject(new Error(`${method}: Chromium is gone`));
    const id = ++this.lastId;
    this.toBrowser.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    return new Promise((resolve, reject) => this.waiting.set(id, { method, resolve, reject }));
  }

  /** Asks Chromium to close in order; a stuck one is ended. */
  async close(): Promise<void> {
    // Pages that stored much leave it to be written when they have closed, and the browser's end doesn't wait for that.
    await wait(STORAGE_TIME);
    this.root.tell('Browser.close');
    const timer = setTimeout(() => this.process.kill('SIGKILL'), 3000);
    await this.gone;
    clearTimeout(timer);
  }

  private listen(fromBrowser: Readable): void {
    let pieces: Buffer[] = [];
    fromBrowser.on('data', (data: Buffer) => {
      let rest = data;
      for (let end = rest.indexOf(0); end >= 0; end = rest.indexOf(0)) {
        const message = Buffer.concat([...pieces, rest.subarray(0, end)]).toString();
        pieces = [];
        rest = rest.subarray(end + 1);
        this.receive(JSON.parse(message));
      }
      if (rest.length) pieces.push(rest);
    });
  }

  private receive({ id, sessionId, method, params, result, error }: Incoming): void {
    if (method) {
      try {
        // Payload types belong to their method names; the compiler can't follow that through one emitter.
        this.targets.get(sessionId)?.emit(method, ...([params] as never));
      } catch (failure) {
        // A listener of the program's failed: that is uncaught, as in Electron, and the next messages still arrive.
        queueMicrotask(() => {
          throw failure;
        });
      }
      if (method === 'Target.detachedFromTarget') {
        const { sessionId: closed } = params as Protocol.Target.detachedFromTargetPayload;
        this.targets.get(closed)?.markGone();
        this.targets.delete(closed);
      }
      return;
    }
    const asked = this.waiting.get(id ?? 0);
    this.waiting.delete(id ?? 0);
    if (error) asked?.reject(new Error(`${asked.method}: ${error.message}`));
    else asked?.resolve(result as never);
  }

  /** Tools that connect to the page wait for the line with its address; the rest is noise unless asked for. */
  private forwardErrors(errors: Readable | null): void {
    let line = '';
    errors?.on('data', (data: Buffer) => {
      const lines = (line + data.toString()).split('\n');
      line = lines.pop() ?? '';
      for (const text of lines) {
        if (text.startsWith('DevTools listening') || process.env['KAVORON_CHROMIUM_LOG']) {
          process.stderr.write(`${text}\n`);
        }
      }
    });
  }
}

export function findChromium(): string {
  const chosen = process.env['KAVORON_CHROMIUM'];
  if (chosen) return chosen;
  const folders = (process.env['PATH'] ?? '').split(delimiter);
  for (const name of ['chromium', 'chromium-browser', 'google-chrome']) {
    for (const folder of folders) {
      const file = join(folder, name);
      try {
        accessSync(file, constants.X_OK);
        return file;
      } catch {}
    }
  }
  throw new Error('No Chromium found. Install it (apt install chromium) or name it in KAVORON_CHROMIUM.');
}
