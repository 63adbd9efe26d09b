/** How soon an overlay in streaming software hears of a new song, beside an event stream that does nothing else. */
import { createServer, get, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { startProgram } from '../program';
import { type BenchRow, median } from './row';

const ROUNDS = 20;
/** Milliseconds that the way through the program may take longer. */
const ALLOWANCE = 50;

/** Comparable between processes. */
const now = () => performance.timeOrigin + performance.now();

/** Completes when the stream has told the text, with the time. */
type Hear = (text: string) => Promise<number>;

async function listen(address: string): Promise<{ hear: Hear; leave(): void }> {
  const stream = await new Promise<IncomingMessage>((resolve, reject) =>
    get(address, resolve).on('error', reject),
  );
  return {
    hear: (text) =>
      new Promise((resolve) => {
        const take = (piece: Buffer) => {
          if (!piece.includes(text)) return;
          stream.off('data', take);
          resolve(now());
        };
        stream.on('data', take);
      }),
    leave: () => stream.destroy(),
  };
}

/** The median of the milliseconds from a call that answers when it told the text, to the stream's event. */
async function delay(hear: Hear, tell: (text: string) => number | Promise<number>): Promise<number> {
  const delays: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    const text = `Polarnacht ${round}.`;
    const heard = hear(text);
    const told = await tell(text);
    delays.push((await heard) - told);
  }
  return median(delays);
}

async function bareDelay(): Promise<number> {
  let client: ServerResponse | undefined;
  const server = createServer((_, response) => {
    client = response.writeHead(200, { 'Content-Type': 'text/event-stream' });
    client.write('retry: 1500\n\n');
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const { hear, leave } = await listen(`http://127.0.0.1:${(server.address() as AddressInfo).port}`);
  try {
    return await delay(hear, (text) => {
      const told = now();
      client?.write(`event: np\ndata: ${text}\n\n`);
      return told;
    });
  } finally {
    leave();
    server.close();
  }
}

export async function benchOverlay(): Promise<BenchRow[]> {
  const bare = await bareDelay();
  const program = await startProgram();
  try {
    const page = await program.page('main');
    await page.locator('#authGate').waitFor();
    const port = await page.evaluate(() => window.KavoronConfig?.overlayPort);
    const { hear, leave } = await listen(`http://127.0.0.1:${port}/api/events`);
    const own = await delay(hear, (title) =>
      page.evaluate((title) => {
        const told = performance.timeOrigin + performance.now();
        window.DesktopBridge?.reportNowPlaying({ title, playing: true, queueIndex: 0, volume: 80 });
        return told;
      }, title),
    );
    leave();
    return [
      {
        name: `a new song at the overlay, against ${ALLOWANCE} ms more than a bare event stream`,
        ratio: ALLOWANCE / Math.max(0.01, own - bare),
        limit: 1,
      },
    ];
  } finally {
    await program.close();
  }
}
