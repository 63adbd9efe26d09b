/** What lamps in and around the PC cost a step of the light show, against a step without them. */
import { playFirstSong, signIn, startProgram } from '../program';
import { startPracticeServer } from '../server/server';
import { startOpenRgb } from '../stand-ins/openrgb-server';
import { watchLightSteps } from './light-steps';
import { type BenchRow, median } from './row';

const DEVICES = ['Mainboard', 'Tastatur', 'Gehäuse'].map((name) => ({ name, leds: 120 }));
/** Milliseconds by which a step may work longer. */
const MOST_MORE = 1;
const ROUNDS = 5;
const ROUND_TIME = 3000;

/** Every second step sends colours, and works longer: of those, the typical one. */
const sendingStep = (works: number[]): number =>
  median(works.toSorted((a, b) => b - a).slice(0, Math.ceil(works.length / 2)));

export async function benchPcLights(): Promise<BenchRow[]> {
  const server = await startPracticeServer({ accounts: ['lena'] });
  const program = await startProgram({ server: server.address });
  const openRgb = await startOpenRgb(DEVICES);
  try {
    const page = await program.page('main');
    await signIn(page);
    await playFirstSong(page);
    await page.evaluate(
      (port) => void Object.assign(window.KavoronRgb?.cfg.orgb ?? {}, { on: true, port }),
      openRgb.port,
    );
    const stepsDuring = await watchLightSteps(page);
    const rounds: { without: number; with: number }[] = [];
    const measure = async (on: boolean) => {
      await page.evaluate((on) => window.KavoronRgb?.setEnabled(on), on);
      await page.waitForFunction((wanted) => window.KavoronRgb?.state.orgb === wanted, on ? 'ok' : 'off');
      return sendingStep(await stepsDuring(ROUND_TIME));
    };
    for (let round = 0; round < ROUNDS; round++) {
      rounds.push({ without: await measure(false), with: await measure(true) });
    }
    const works = rounds.map((round) => `${round.with.toFixed(2)} (${round.without.toFixed(2)})`);
    console.log(`A step works ${works.join(', ')} ms, in brackets without lamps`);
    return [
      {
        name: `a step of the lights without lamps and ${MOST_MORE} ms, against one with three of 120 lights`,
        ratio: median(rounds.map((round) => (round.without + MOST_MORE) / round.with)),
        limit: 1,
      },
    ];
  } finally {
    await program.close();
    await openRgb.close();
    await server.stop();
  }
}
