// One instance a user-data folder: later ones hand their arguments to the first.
import { createHash } from 'node:crypto';
import { connect, createServer, type Server } from 'node:net';

export interface SecondStart {
  argv: string[];
  workingDirectory: string;
  additionalData: unknown;
}

/** The system frees a name of the abstract namespace with its process, however that ends. */
const nameOf = (folder: string): string => `\0kavoron-${createHash('sha256').update(folder).digest('hex')}`;

let server: Server | undefined;
/** Settles when the first instance has what this one handed over. */
export let handedOver: Promise<void> = Promise.resolve();

export const hasLock = (): boolean => server !== undefined;

export function requestLock(
  folder: string,
  me: SecondStart,
  onSecondStart: (other: SecondStart) => void,
): boolean {
  if (server) return true;
  const attempt = createServer((socket) => {
    let text = '';
    socket.setEncoding('utf8');
    socket.on('data', (data) => {
      text += data;
    });
    socket.on('end', () => {
      onSecondStart(JSON.parse(text));
      socket.end();
    });
    socket.on('error', () => {});
  });
  attempt.on('error', () => {});
  attempt.listen({ path: nameOf(folder) });
  attempt.unref();
  if (attempt.listening) {
    server = attempt;
    return true;
  }
  handedOver = new Promise((resolve) => {
    const socket = connect({ path: nameOf(folder), allowHalfOpen: true });
    socket.on('error', () => resolve());
    socket.on('close', () => resolve());
    socket.resume().end(JSON.stringify(me));
  });
  return false;
}

export function releaseLock(): void {
  server?.close();
  server = undefined;
}
