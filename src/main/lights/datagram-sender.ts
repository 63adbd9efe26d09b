/** Sends datagrams from a socket that is opened when it is needed, and anew after it has failed. */
import { createSocket, type Socket } from 'node:dgram';

export interface DatagramSender {
  send(data: Uint8Array | string, port: number, host: string): void;
  close(): void;
}

export function createDatagramSender({ mayBroadcast }: { mayBroadcast: boolean }): DatagramSender {
  let socket: Socket | null = null;

  function openSocket(): Socket {
    const opened = createSocket({ type: 'udp4', reuseAddr: true });
    opened.on('error', () => {
      if (socket !== opened) return;
      socket = null;
      opened.close();
    });
    opened.bind(0, () => opened.setBroadcast(mayBroadcast));
    return opened;
  }

  return {
    send(data, port, host) {
      socket ??= openSocket();
      // Lamps or a network that are gone for a moment are no reason to stop: the next light follows at once.
      socket.send(data, port, host, () => {});
    },
    close() {
      const closing = socket;
      socket = null;
      // What was sent last, the lamps' darkness, still has to leave.
      setImmediate(() => closing?.close());
    },
  };
}
