// `net.fetch` as Electron has it: over Chromium's few connections, and with requests that outlive their replies.
import { readFile } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';

/** So many Chromium opens to a host that speaks HTTP/1.1; further requests wait until one has ended. */
const CONNECTIONS = 6;
/** So much arrives of a reply that nobody reads. */
const READ_AHEAD = 64 * 1024;

class Connections {
  private open = 0;
  private readonly waiting = new Set<() => void>();

  take(signal: AbortSignal | null | undefined): Promise<void> {
    return new Promise((resolve, reject) => {
      if (this.open < CONNECTIONS) {
        this.open++;
        resolve();
        return;
      }
      this.waiting.add(resolve);
      signal?.addEventListener('abort', () => {
        if (this.waiting.delete(resolve)) reject(signal.reason);
      });
    });
  }

  giveBack(): void {
    const [next] = this.waiting;
    if (!next) this.open--;
    else if (this.waiting.delete(next)) next();
  }
}

const hosts = new Map<string, Connections>();

function connectionsTo(address: string): Connections {
  const { host } = new URL(address);
  const connections = hosts.get(host) ?? new Connections();
  hosts.set(host, connections);
  return connections;
}

export async function chromiumFetch(address: string, options: RequestInit = {}): Promise<Response> {
  const { signal } = options;
  signal?.throwIfAborted();
  if (address.startsWith('file:')) return new Response(await readFile(fileURLToPath(address)));
  const connections = connectionsTo(address);
  await connections.take(signal);
  let isOpen = true;
  const end = (): void => {
    if (isOpen) connections.giveBack();
    isOpen = false;
  };
  try {
    const reply = await fetch(address, options);
    if (reply.body) return new Response(outlivedBody(reply.body, signal, end), reply);
    end();
    return reply;
  } catch (failure) {
    end();
    throw failure;
  }
}

/** Only the signal ends the request early: when the reader cancels, the rest stays where it is, and the connection open. */
function outlivedBody(
  body: ReadableStream<Uint8Array>,
  signal: AbortSignal | null | undefined,
  end: () => void,
): ReadableStream<Uint8Array> {
  const reader = body.getReader();
  return new ReadableStream<Uint8Array>(
    {
      start(controller) {
        signal?.addEventListener('abort', () => {
          controller.error(signal.reason);
          reader.cancel().catch(() => {});
          end();
        });
      },
      async pull(controller) {
        const { done, value } = await reader.read().catch((failure) => {
          end();
          throw failure;
        });
        if (!done) return controller.enqueue(value);
        end();
        controller.close();
      },
    },
    new ByteLengthQueuingStrategy({ highWaterMark: READ_AHEAD }),
  );
}
