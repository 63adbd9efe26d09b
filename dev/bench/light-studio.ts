/** What the 3D room of the light studio costs: its beams for the pictures, and all of it for the light's own clock. */
import type { Page } from 'playwright-core';
import { signIn, startProgram } from '../program';
import { startPracticeServer } from '../server/server';
import { type BenchRow, median } from './row';
import { bringHelper } from './sound';

const HEADS = 40;
const ROUNDS = 5;
const ROUND_TIME = 3000;

type Watched = Window & { pictures: number[] };

/** Notes how long each picture takes, as the worker that draws them tells. */
const watchPictures = (page: Page): Promise<void> =>
  page.evaluate(() => {
    const pictures: number[] = [];
    // The browser's own class is kept under this name for the new one to extend. Only workers
    // created after the swap are watched, so this has to run before openRoom opens the studio.
    const { Worker } = window;
    class WatchedWorker extends Worker {
      constructor(address: string | URL, options?: WorkerOptions) {
        super(address, options);
        this.addEventListener('message', ({ data }) => data.t === 'drawn' && pictures.push(data.took));
      }
    }
    // The listeners and the window share this one array. Whoever wants to start afresh must empty
    // it in place, as watchRoom does; a new array would stay empty.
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
  await page.waitForFunction(() => (window as unknown as Watched).pictures.length > 5);
}

interface Round {
  /** Milliseconds that a picture takes. */
  picture: number;
  /** How many steps of the light come in a second. */
  steps: number;
}

/** Lets the show run for a while with the studio closed, or open with all lamps dark or lit. */
async function watchRoom(page: Page, state: 'closed' | 'dark' | 'lit'): Promise<Round> {
  const { taken, steps } = await page.evaluate(
    async ([state, time]) => {
      const { KavoronLicht: lights, KavoronLichtUI: studio, pictures } = window as unknown as Watched;
      if (!lights || !studio) throw new Error('There is no light studio');
      // Only "dark" switches the lamps off. "closed" and "lit" therefore differ in nothing but the
      // studio, and "dark" and "lit" in nothing but the light.
      lights.manual.blackout = state === 'dark';
      if (state === 'closed') studio.close();
      else studio.open();
      const wait = (time: number) => new Promise((resolve) => setTimeout(resolve, time));
      // Lets the change of state settle; the pictures that still came from the old state are then
      // thrown away.
      await wait(500);
      pictures.length = 0;
      let steps = 0;
      // The handler stays registered after the round, so this flag puts it to rest. Each round
      // counts in a variable of its own.
      let isCounting = true;
      lights.on('frame', () => {
        if (isCounting) steps++;
      });
      const from = performance.now();
      await wait(time);
      isCounting = false;
      // Divided by the time that really passed, as a timer may come late: 180 steps in 3,010 ms
      // are 59.8 a second.
      return { taken: [...pictures], steps: (1000 * steps) / (performance.now() - from) };
    },
    [state, ROUND_TIME] as const,
  );
  // With the studio closed, only the steps are used later, not the picture time.
  return { picture: median(taken), steps };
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
    const rounds: { closed: Round; dark: Round; lit: Round }[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      // The three states follow one another within each round, and the ratios are formed per
      // round, so a slow spell of the PC tends to strike both sides of a comparison.
      const closed = await watchRoom(page, 'closed');
      const dark = await watchRoom(page, 'dark');
      rounds.push({ closed, dark, lit: await watchRoom(page, 'lit') });
    }
    const list = (name: keyof Round, state: 'closed' | 'dark' | 'lit') =>
      rounds.map((round) => round[state][name].toFixed(0)).join(', ');
    // The rows carry only ratios, so the plain numbers of each round are printed here.
    console.log(
      `A picture of the room takes ${list('picture', 'lit')} ms, without beams ${list('picture', 'dark')} ms; the light ` +
        `makes ${list('steps', 'lit')} steps a second, with the studio closed ${list('steps', 'closed')}`,
    );
    // Both ratios fall as the room gets dearer. Pictures of 4 ms without beams and 6 ms with them
    // give 0.67, above the limit of 0.5: beams may at most double the time. For the steps, 58
    // against 60 a second gives 0.97 and passes, 56 gives 0.93 and doesn't.
    return [
      {
        name: `a picture of the 3D room without beams, against one with those of ${HEADS} heads`,
        ratio: median(rounds.map(({ dark, lit }) => dark.picture / lit.picture)),
        limit: 0.5,
      },
      {
        name: "the light's steps while the 3D room is drawn, against those with the studio closed",
        ratio: median(rounds.map(({ closed, lit }) => lit.steps / closed.steps)),
        limit: 0.95,
      },
    ];
  } finally {
    await program.close();
    await server.stop();
  }
}
