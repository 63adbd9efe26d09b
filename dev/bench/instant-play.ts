/** How long a found song takes from its start to its sound, against a bare media element that plays such a stream. */
import type { Page } from 'playwright-core';
import { signIn, startProgram } from '../program';
import { startPracticeServer } from '../server/server';
import { type BenchRow, median } from './row';

const ROUNDS = 20;

export async function benchInstantPlay(): Promise<BenchRow[]> {
  const server = await startPracticeServer({ accounts: ['leer'] });
  const program = await startProgram({ server: server.address });
  try {
    const page = await program.page('main');
    await signIn(page, 'leer');
    // The functions below reach the page as text, in which tsx calls this helper of its own.
    await page.evaluate('globalThis.__name = (named) => named');
    await prepare(page);
    const [own, bare]: [number[], number[]] = [[], []];
    // The first round only builds what both keep. They take turns, so that a busy moment strikes both.
    for (let round = 0; round <= ROUNDS; round++) {
      const times = [await timeToSound(page, 'own', round), await timeToSound(page, 'bare', round)];
      if (round === 0) continue;
      own.push(times[0] ?? Number.NaN);
      bare.push(times[1] ?? Number.NaN);
    }
    return [
      {
        name: 'found song to its sound, against a bare media element',
        ratio: median(bare) / median(own),
        limit: 1 / 2,
      },
    ];
  } finally {
    await program.close();
    await server.stop();
  }
}

interface Player {
  analyser: AnalyserNode;
  play(title: string): void;
  pause(): void;
}

/** Puts both players on the window, each with an analyser that hears it. */
function prepare(page: Page): Promise<void> {
  return page.evaluate(() => {
    const context = new AudioContext();
    const audio = new Audio();
    audio.crossOrigin = 'anonymous';
    const analyser = new AnalyserNode(context);
    context.createMediaElementSource(audio).connect(analyser).connect(context.destination);
    const token = encodeURIComponent(localStorage.getItem('kavoron_auth_token') ?? '');
    const bare: Player = {
      analyser,
      play(title) {
        audio.src = `kavoron-media://track/0/${encodeURIComponent(`${title}.ytstream~`)}?token=${token}`;
        void audio.play();
      },
      pause: () => audio.pause(),
    };

    const own: Player = {
      analyser,
      play: (title) => void Reflect.get(window, 'KavoronSofort').listen('', title),
      pause: () => document.getElementById('dtbPlayBtn')?.click(),
    };
    // The player makes its analyser when the first song starts.
    window.AnalyserNode = class extends AnalyserNode {
      constructor(context: BaseAudioContext, options?: AnalyserOptions) {
        super(context, options);
        own.analyser = this;
      }
    };
    Object.assign(window, { players: { own, bare } });
  });
}

/** Milliseconds from the call to the first sample that can be heard; afterwards the player is silent again. */
function timeToSound(page: Page, which: 'own' | 'bare', round: number): Promise<number> {
  return page.evaluate(
    async ([which, round]) => {
      const player: Player = Reflect.get(window, 'players')[which];
      const samples = new Float32Array(32_768);
      /** How long ago the sound began, as far back as the analyser remembers; undefined in silence. */
      const heardFor = () => {
        player.analyser.fftSize = samples.length;
        player.analyser.getFloatTimeDomainData(samples);
        const first = samples.findIndex((sample) => Math.abs(sample) > 0.01);
        if (first < 0) return undefined;
        return ((samples.length - first) * 1000) / player.analyser.context.sampleRate;
      };
      const pause = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

      const startedAt = performance.now();
      player.play(`Messung ${which} ${round}`);
      let heard = heardFor();
      for (; heard === undefined; heard = heardFor()) {
        if (performance.now() > startedAt + 10_000) throw new Error(`The ${which} player stays silent`);
        await pause(5);
      }
      const time = performance.now() - heard - startedAt;
      // What a start sets off comes to rest.
      await pause(500);
      player.pause();
      while (heardFor() !== undefined) await pause(50);
      return time;
    },
    [which, round] as const,
  );
}
