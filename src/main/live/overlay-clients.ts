/** The event streams over which the overlays in streaming software hear of everything that changes. */
import type { ServerResponse } from 'node:http';
import type {
  OverlayAudioFrame,
  OverlayDesign,
  OverlayEvent,
  PublicNowPlaying,
} from '../../shared/stream-overlay';

interface Messages {
  cfg: Partial<OverlayDesign>;
  np: PublicNowPlaying;
  a: OverlayAudioFrame;
  ev: OverlayEvent;
}

/** In milliseconds: how soon an overlay comes back, and how often it hears that the program is still there. */
const RETURN_TIME = 1500;
const PING_PACE = 15_000;

const messageOf = <Name extends keyof Messages>(name: Name, data: Messages[Name]) =>
  `event: ${name}\ndata: ${JSON.stringify(data)}\n\n`;

/** `onCount` hears how many overlays are connected, each time that one comes or goes. */
export function createOverlayClients(onCount: (count: number) => void) {
  const clients = new Set<ServerResponse>();

  return {
    count: () => clients.size,

    /** Takes the answer to a request as an overlay's stream, which begins with how things stand. */
    add(client: ServerResponse, design: Messages['cfg'], nowPlaying: Messages['np']): void {
      client.writeHead(200, {
        'Content-Type': 'text/event-stream',
        'Cache-Control': 'no-store',
        Connection: 'keep-alive',
        'Access-Control-Allow-Origin': '*',
      });
      client.write(`retry: ${RETURN_TIME}\n\n${messageOf('cfg', design)}${messageOf('np', nowPlaying)}`);
      clients.add(client);
      const ping = setInterval(() => client.write(': ping\n\n'), PING_PACE);
      client.on('close', () => {
        clearInterval(ping);
        clients.delete(client);
        onCount(clients.size);
      });
      onCount(clients.size);
    },

    send<Name extends keyof Messages>(name: Name, data: Messages[Name]): void {
      if (clients.size === 0) return;
      const message = messageOf(name, data);
      for (const client of clients) {
        // Sound frames would pile up for software that has stopped to read, and be out of date when it goes on.
        if (name !== 'a' || !client.writableNeedDrain) client.write(message);
      }
    },
  };
}
