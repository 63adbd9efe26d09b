/** How evenly a large light show gets from the music to a receiver on the network, against a bare timer's packets. */
import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import type { Page } from 'playwright-core';
import { playFirstSong, signIn, startProgram } from '../program';
import { startPracticeServer } from '../server/server';
import { watchLightSteps } from './light-steps';
import { type BenchRow, median } from './row';

/** Of this PC too, but nobody else listens there. */
const HOST = '127.0.0.22';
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
const ROUNDS = 5;
const ROUND_TIME = 5000;
/** A universe beyond the show's, for the bare timer. */
const BARE = 100;

interface Packet {
  universe: number;
  /** From 1 to 255, for all universes together. */
  sequence: number;
  at: number;
}

async function openReceiver() {
  const packets: Packet[] = [];
  const socket = createSocket({ type: 'udp4', reuseAddr: true });
  socket.on('message', (packet) => {
    packets.push({ universe: packet.readUInt16LE(14), sequence: packet[12] ?? 0, at: performance.now() });
  });
  socket.bind(ARTNET_PORT, HOST);
  await once(socket, 'listening');
  return { packets, close: () => socket.close() };
}

/** Milliseconds by which 99 of 100 spacings miss the pace at most. */
function spacingError(packets: readonly Packet[]): number {
  const errors = packets.slice(1).map(({ at }, index) => Math.abs(at - (packets[index]?.at ?? 0) - PACE));
  return errors.toSorted((a, b) => a - b)[Math.floor(errors.length * 0.99)] ?? Number.NaN;
}

async function startShow(page: Page): Promise<void> {
  await page.evaluate(
    async ([fixtures, universes, host]) => {
      const lights = window.KavoronLicht;
      if (!lights) throw new Error('There is no light show');
      lights.cfg.unis = universes;
      await lights.connect('artnet', { host });
      for (const { id, mode, count } of fixtures) {
        const profile = lights.GEN.find((profile) => profile.id === id);
        if (profile) lights.addFixture(profile, mode, count);
      }
      await lights.setEnabled(true);
      lights.setShow(true);
    },
    [FIXTURES, UNIVERSES, HOST] as const,
  );
  // From then on the song's map leads.
  await page.waitForFunction(() => window.KavoronLicht?.music.map);
}

/** How many packets between the first and the last have never come. */
const lost = (packets: readonly Packet[]): number =>
  packets
    .slice(1)
    .reduce(
      (sum, { sequence }, index) => sum + ((sequence - (packets[index]?.sequence ?? 0) + 254) % 255),
      0,
    );

/** Has a bare timer send beside the show for a while. */
const runBoth = (page: Page): Promise<void> =>
  page.evaluate(
    async ([pace, time, host, universe]) => {
      const timer = setInterval(() => {
        const data = new Uint8Array(512);
        window.DesktopBridge?.lichtUdp({ proto: 'artnet', host, universe, data });
      }, pace);
      await new Promise((resolve) => setTimeout(resolve, time));
      clearInterval(timer);
    },
    [PACE, ROUND_TIME, HOST, BARE] as const,
  );

export async function benchLights(): Promise<BenchRow[]> {
  const server = await startPracticeServer({ accounts: ['lena'] });
  const program = await startProgram({ server: server.address });
  const { packets, close } = await openReceiver();
  try {
    const page = await program.page('main');
    await signIn(page);
    await playFirstSong(page);
    const stepsDuring = await watchLightSteps(page);
    await startShow(page);
    const rounds: { own: number; bare: number; arrived: number }[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      packets.length = 0;
      await runBoth(page);
      const from = (wanted: number) => packets.filter(({ universe }) => universe === wanted);
      const arrived = packets.length / (packets.length + lost(packets));
      rounds.push({ own: spacingError(from(UNIVERSES - 1)), bare: spacingError(from(BARE)), arrived });
    }
    const errors = rounds.map(({ own, bare }) => `${own.toFixed(1)} (${bare.toFixed(1)})`);
    const works = await stepsDuring(ROUND_TIME);
    console.log(
      `Spacing errs by ${errors.join(', ')} ms, in brackets the bare timer's; a tick works ${median(works).toFixed(2)} ms`,
    );
    return [
      {
        name: 'packets of four universes that arrived, of those sent',
        ratio: Math.min(...rounds.map(({ arrived }) => arrived)),
        limit: 1,
      },
      {
        name: `the bare timer's spacing error and ${MOST_ERROR} ms, against the light show's`,
        ratio: median(rounds.map(({ own, bare }) => (bare + MOST_ERROR) / own)),
        limit: 1,
      },
      {
        name: `${MOST_WORK} ms, against a tick's work for 120 fixtures`,
        ratio: MOST_WORK / median(works),
        limit: 1,
      },
    ];
  } finally {
    close();
    await program.close();
    await server.stop();
  }
}
