/** How evenly a large light show gets from the music to a receiver on the network, against a bare timer's packets. */
import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import type { Page } from 'playwright-core';
import { signIn, startProgram } from '../program';
import { startPracticeServer } from '../server/server';
import { type BenchRow, median } from './row';
import { bringHelper } from './sound';

const ARTNET_PORT = 6454;
const UNIVERSES = 4;
const FIXTURES = [
  { id: 'gen:par-rgbw', mode: 2, count: 60 },
  { id: 'gen:mh-wash', mode: 1, count: 40 },
  { id: 'gen:mh-bar4', mode: 2, count: 20 },
];
/** Milliseconds between two frames, by how much more their spacing may err, and how long a tick may work. */
const PACE = 25;
const MOST_ERROR = 2;
const MOST_WORK = 2;
const TIME = 20_000;
/** Universes beyond the show's, for the bare timer, and for where the measurement begins and ends. */
const BARE = 100;
const MARK = 101;

interface Packet {
  universe: number;
  at: number;
}

async function openReceiver() {
  const packets: Packet[] = [];
  const socket = createSocket('udp4');
  socket.on('message', (packet) =>
    packets.push({ universe: packet.readUInt16LE(14), at: performance.now() }),
  );
  socket.bind(ARTNET_PORT, '127.0.0.1');
  await once(socket, 'listening');
  return { packets, close: () => socket.close() };
}

/** Milliseconds by which 99 of 100 spacings miss the pace at most. */
function spacingError(packets: readonly Packet[]): number {
  const errors = packets.slice(1).map(({ at }, index) => Math.abs(at - (packets[index]?.at ?? 0) - PACE));
  return errors.toSorted((a, b) => a - b)[Math.floor(errors.length * 0.99)] ?? Number.NaN;
}

async function startShow(page: Page): Promise<void> {
  await page.locator('[data-view="library"]').click();
  await page.locator('#libModeFiles').click();
  await page.locator('#libraryRows .row').first().click();
  await page.evaluate(
    async ([fixtures, universes]) => {
      const lights = window.KavoronLicht;
      if (!lights) throw new Error('There is no light show');
      lights.cfg.unis = universes;
      await lights.connect('artnet', { host: '127.0.0.1' });
      for (const { id, mode, count } of fixtures) {
        const profile = lights.GEN.find((profile) => profile.id === id);
        if (profile) lights.addFixture(profile, mode, count);
      }
      const works: number[] = [];
      const { setInterval } = window;
      const timed = (tick: () => void, time: number) =>
        setInterval(() => {
          const start = performance.now();
          tick();
          works.push(performance.now() - start);
        }, time);
      Object.assign(window, { works, setInterval: timed });
      const enabled = lights.setEnabled(true);
      Object.assign(window, { setInterval });
      await enabled;
      lights.setShow(true);
    },
    [FIXTURES, UNIVERSES] as const,
  );
  // From then on the song's map leads.
  await page.waitForFunction(() => window.KavoronLicht?.music.map);
}

/** Runs the bare timer beside the show; answers how many frames that has shown, and how long its ticks worked. */
const measure = (page: Page): Promise<{ shown: number; works: number[] }> =>
  page.evaluate(
    async ([pace, time, bare, mark]) => {
      const send = (universe: number) =>
        window.DesktopBridge?.lichtUdp({
          ...{ proto: 'artnet', host: '127.0.0.1', universe },
          data: new Uint8Array(512),
        });
      const works: number[] = Reflect.get(window, 'works');
      send(mark);
      const first = works.length;
      const timer = setInterval(send, pace, bare);
      await new Promise((resolve) => setTimeout(resolve, time));
      clearInterval(timer);
      send(mark);
      return { shown: works.length - first, works: works.slice(first) };
    },
    [PACE, TIME, BARE, MARK] as const,
  );

export async function benchLights(): Promise<BenchRow[]> {
  const server = await startPracticeServer({ accounts: ['lena'] });
  const program = await startProgram({ server: server.address });
  const receiver = await openReceiver();
  try {
    const page = await program.page('main');
    await signIn(page);
    await bringHelper(page);
    await startShow(page);
    const { shown, works } = await measure(page);
    await page.waitForTimeout(200);
    const universes = receiver.packets.map(({ universe }) => universe);
    const packets = receiver.packets.slice(universes.indexOf(MARK), universes.lastIndexOf(MARK));
    const from = (wanted: number) => packets.filter(({ universe }) => universe === wanted);
    const arrived = Math.min(...Array.from({ length: UNIVERSES }, (_, index) => from(index).length));
    const [own, bare] = [spacingError(from(0)), spacingError(from(BARE))];
    console.log(
      `Frames: ${shown} shown, ${arrived} arrived; spacing errs by ${own.toFixed(2)} ms, the bare timer's by ${bare.toFixed(2)}; a tick works ${median(works).toFixed(2)} ms`,
    );
    return [
      { name: 'frames of four universes that arrived, of those shown', ratio: arrived / shown, limit: 1 },
      {
        name: `the bare timer's spacing error and ${MOST_ERROR} ms, against the light show's`,
        ratio: (bare + MOST_ERROR) / own,
        limit: 1,
      },
      {
        name: `${MOST_WORK} ms, against a tick's work for 120 fixtures`,
        ratio: MOST_WORK / median(works),
        limit: 1,
      },
    ];
  } finally {
    receiver.close();
    await program.close();
    await server.stop();
  }
}
