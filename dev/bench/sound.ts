/** Compares how long the program takes to a song's first sound with a bare media element in the same page. */
import type { Page } from 'playwright-core';
import { median } from './row';

export const ROUNDS = 20;

export interface Start {
  /** Has the program play a song. */
  own(round: number): void;
  /** The address of a song like it for the bare element. */
  bareAddress(round: number): string;
}

interface Player {
  analyser: AnalyserNode;
  play(round: number): void;
  pause(): void;
  /** Ends all of its work. */
  close?(): void;
}

/** Functions reach the page as text, in which tsx calls a helper of its own. */
export const bringHelper = (page: Page) => page.evaluate('globalThis.__name = (named) => named');

/**
 * Call it before the program's first sound, with `start` on the page's window: the program's speed in relation to the
 * bare element's.
 */
export async function compareTimeToSound(page: Page): Promise<number> {
  await preparePlayers(page);
  const [own, bare]: [number[], number[]] = [[], []];
  // The first round only builds what both keep. They take turns, so that a busy moment strikes both.
  for (let round = 0; round <= ROUNDS; round++) {
    const times = [await timeToSound(page, 'own', round), await timeToSound(page, 'bare', round)];
    if (round === 0) continue;
    own.push(times[0] ?? Number.NaN);
    bare.push(times[1] ?? Number.NaN);
  }
  await page.evaluate(() => (Reflect.get(window, 'players').bare as Player).close?.());
  return median(bare) / median(own);
}

/** Puts both players on the window, each with an analyser that hears it. */
export function preparePlayers(page: Page): Promise<void> {
  return page.evaluate(() => {
    const start: Start = Reflect.get(window, 'start');
    const context = new AudioContext();
    const audio = new Audio();
    audio.crossOrigin = 'anonymous';
    const analyser = new AnalyserNode(context);
    context.createMediaElementSource(audio).connect(analyser).connect(context.destination);
    const bare: Player = {
      analyser,
      play(round) {
        audio.src = start.bareAddress(round);
        void audio.play();
      },
      pause: () => audio.pause(),
      close: () => void context.close(),
    };

    const own: Player = {
      analyser,
      play: (round) => start.own(round),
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

/** Milliseconds from the call until the song can be heard; afterwards the player is silent again. */
export function timeToSound(page: Page, which: 'own' | 'bare', round: number): Promise<number> {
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
      player.play(round);
      let heard = heardFor();
      for (; heard === undefined; heard = heardFor()) {
        if (performance.now() > startedAt + 10_000) throw new Error(`The ${which} player stays silent`);
        await pause(5);
      }
      // From the analyser the sound still has the context's way to the ear.
      const { baseLatency, outputLatency } = player.analyser.context as AudioContext;
      const time = performance.now() - heard - startedAt + (baseLatency + outputLatency) * 1000;
      // What a start sets off comes to rest.
      await pause(500);
      player.pause();
      while (heardFor() !== undefined) await pause(50);
      return time;
    },
    [which, round] as const,
  );
}
