/** Changes of songs as they are heard, behind the equalizer; the songs are tones of one pitch. */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { songs } from '../dev/server/music/catalogue';
import type { MixAnalysis, TransitionSettings } from '../src/page/facades/dj';
import { launch } from './launch';

const FILE = 'GET /api/library/file/:name';

const program = await launch({ server: { accounts: ['lena'] }, as: 'lena' }, afterAll);
const main = await program.page('main');

interface Rig {
  player: HTMLAudioElement;
  /** The quietest hundredth of a second since it was last set. */
  quietest: number;
  /** The level of the last one. */
  level: number;
}
declare global {
  interface Window {
    rig: Rig;
  }
}
interface Engine {
  ghost: { audio: HTMLAudioElement; sounds: boolean } | null;
  qSnap: string[];
  heardAt: number | null;
}

beforeAll(async () => {
  await listen(main);
  await main.locator('[data-view="library"]').click();
});

/** Has the page tell what is heard; before the first song. */
const listen = (page: Page) =>
  page.evaluate(() => {
    const rig: Rig = { player: new Audio(), quietest: 1, level: 0 };
    window.rig = rig;
    const { play } = HTMLMediaElement.prototype;
    HTMLMediaElement.prototype.play = function () {
      HTMLMediaElement.prototype.play = play;
      rig.player = this as HTMLAudioElement;
      return play.call(this);
    };
    const { AnalyserNode: Analyser } = window;
    window.AnalyserNode = class extends Analyser {
      constructor(context: BaseAudioContext, options?: AnalyserOptions) {
        super(context, options);
        window.AnalyserNode = Analyser;
        const ear = new Analyser(context, { fftSize: 8192 });
        this.connect(ear);
        const samples = new Float32Array(8192);
        const length = Math.round(context.sampleRate / 100);
        setInterval(() => {
          ear.getFloatTimeDomainData(samples);
          for (let from = 0; from + length <= samples.length; from += length) {
            const power = samples.subarray(from, from + length).reduce((sum, each) => sum + each * each, 0);
            rig.level = Math.sqrt(power / length);
            rig.quietest = Math.min(rig.quietest, rig.level);
          }
        }, 60);
      }
    };
  });

const change = (settings: Partial<TransitionSettings>) =>
  main.evaluate((settings) => window.KavoronCrossfade?.set(settings), settings);

/** Plays the library from its first song on, so many seconds before that one's end. */
async function playUntilEnd(secondsLeft: number): Promise<string[]> {
  await main.locator('#libraryRows .row').first().click();
  await main.waitForFunction(() => window.rig.player.currentTime > 0.2 && window.rig.level > 0.01);
  return main.evaluate((secondsLeft) => {
    const { player } = window.rig;
    player.currentTime = player.duration - secondsLeft;
    return (window.KavoronCrossfade?._state as Engine).qSnap;
  }, secondsLeft);
}

const look = () =>
  main.evaluate(() => {
    const { ghost } = window.KavoronCrossfade?._state as Engine;
    const { player, level } = window.rig;
    return {
      track: decodeURIComponent(player.src.replace(/^.*\/|\?.*$/g, '')),
      isMixing: ghost !== null,
      mark: document.body.classList.contains('kav-mixing'),
      rate: player.playbackRate,
      sounds: level > 0.05,
    };
  });


/** Begins a mix, and waits until the next song is heard. */
async function playIntoMix(): Promise<string[]> {
  const queue = await playUntilEnd(9);
  await main.waitForFunction(
    () => document.body.classList.contains('kav-mixing') && window.rig.player.currentTime > 1,
  );
  return queue;
}

test('x', async () => {
  await change({ mode: 'crossfade', seconds: 4 });
  const actions: Record<string, () => Promise<unknown>> = {
    none: async () => {},
    next: () => main.locator('#dtbNextBtn').click(),
    prev: () => main.locator('#dtbPrevBtn').click(),
    pause: () => main.locator('#dtbPlayBtn').click(),
    seek: () => main.evaluate(() => { window.rig.player.currentTime = 60; }),
    song: () => main.locator('#libraryRows .row').nth(4).click(),
    off: () => change({ mode: 'off' }),
  };
  for (const [name, act] of Object.entries(actions)) {
    await change({ mode: 'crossfade', seconds: 4 });
    const queue = await playIntoMix();
    const before = await look();
    await act();
    await main.waitForTimeout(name === 'none' ? 6000 : 700);
    const after = await look();
    console.log(name, queue.indexOf(before.track), '->', queue.indexOf(after.track), JSON.stringify(after), await main.evaluate(() => [window.rig.quietest, window.rig.level, window.rig.player.paused]));
    if (name === 'pause') { await main.locator('#dtbPlayBtn').click(); await main.waitForTimeout(700); console.log(JSON.stringify(await look())); }
  }
  expect(1).toBe(2);
}, 200_000);
