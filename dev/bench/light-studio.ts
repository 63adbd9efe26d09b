/** What the 3D room of the light studio costs: its beams for the pictures, and all of it for the light's own clock. */
import type { Page } from 'playwright-core';
import { signIn, startProgram } from '../program';
import { startPracticeServer } from '../server/server';
import { type BenchRow, median } from './row';
import { bringHelper } from './sound';

const HEADS = 40;
const ROUNDS = 5;
const ROUND_TIME = 3000;
/** Milliseconds between two steps of the light. */
const PACE = 25;

/** Notes how long each picture takes, as the worker that draws them tells. */
const watchPictures = (page: Page): Promise<void> =>
  page.evaluate(() => {
    const pictures: number[] = [];
    const { Worker } = window;
    class WatchedWorker extends Worker {
      constructor(address: string | URL, options?: WorkerOptions) {
        super(address, options);
        this.addEventListener('message', ({ data }) => data.t === 'drawn' && pictures.push(data.took));
      }
    }
    Object.assign(window, { Worker: WatchedWorker, pictures });
  });

async function openRoom(page: Page): Promise<void> {
  await page.setViewportSize({ width: 1280, height: 820 });
  await page.evaluate(async (heads) => {
    const lights = window.KavoronLicht;
    const profile = lights?.GEN.find(({ id }) => id === 'gen:mh-wash');
    if (!lights || !profile) throw new Error('There is no light show');
    lights.cfg.quality = 'mid';
    await lights.setEnabled(true);
    lights.addFixture(profile, 0, heads);
    lights.manual.demo = true;
    lights.manual.fx = 'white';
    lights.setShow(true);
    await lights.openStudio();
  }, HEADS);
  // The first pictures prepare the others.
  await page.waitForFunction(() => (window as unknown as { pictures: number[] }).pictures.length > 5);
}

/** Milliseconds that a picture takes, and which share of the light's steps comes meanwhile. */
async function drawFor(page: Page, blackout: boolean): Promise<{ picture: number; steps: number }> {
  const { taken, steps } = await page.evaluate(
    async ([blackout, time]) => {
      const { KavoronLicht: lights, pictures } = window as unknown as Window & { pictures: number[] };
      if (!lights) throw new Error('There is no light show');
      lights.manual.blackout = blackout;
      const wait = (time: number) => new Promise((resolve) => setTimeout(resolve, time));
      await wait(300);
      pictures.length = 0;
      let steps = 0;
      let isCounting = true;
      lights.on('frame', () => {
        if (isCounting) steps++;
      });
      const from = performance.now();
      await wait(time);
      isCounting = false;
      return { taken: [...pictures], steps: steps / (performance.now() - from) };
    },
    [blackout, ROUND_TIME] as const,
  );
  return { picture: median(taken), steps: steps * PACE };
}

export async function benchLightStudio(): Promise<BenchRow[]> {
  const server = await startPracticeServer({ accounts: ['lena'] });
  const program = await startProgram({ server: server.address });
  try {
    const page = await program.page('main');
    await signIn(page);
    await bringHelper(page);
    await watchPictures(page);
    await openRoom(page);
    const rounds: { dark: number; lit: number; steps: number }[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      const dark = await drawFor(page, true);
      const lit = await drawFor(page, false);
      rounds.push({ dark: dark.picture, lit: lit.picture, steps: lit.steps });
    }
    const times = rounds.map(({ dark, lit }) => `${lit.toFixed(0)} (${dark.toFixed(0)})`);
    console.log(`A picture of the room takes ${times.join(', ')} ms, in brackets without its beams`);
    return [
      {
        name: `a picture of the 3D room without beams, against one with those of ${HEADS} heads`,
        ratio: median(rounds.map(({ dark, lit }) => dark / lit)),
        limit: 0.5,
      },
      {
        name: "the light's steps that come while the 3D room is drawn",
        ratio: median(rounds.map(({ steps }) => steps)),
        limit: 0.95,
      },
    ];
  } finally {
    await program.close();
    await server.stop();
  }
}
