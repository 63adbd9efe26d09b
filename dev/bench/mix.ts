/** What a mix costs while nobody sees the window, and how exactly a planned cut is met. */
import type { Page } from 'playwright-core';
import type { MixAnalysis } from '../../src/page/facades/dj';
import { type Program, signIn, startProgram } from '../program';
import { startPracticeServer } from '../server/server';
import { workDuring } from './playback';
import { type BenchRow, median } from './row';
import { bringHelper } from './sound';

/** They follow each other in the library, and the second one sounds from its first sample on. */
const SONGS = ['Fräulein Sägezahn - Konfetti im Getriebe.flac', 'Umspannwerk Sieben - Drehstromballett.flac'];
const ROUNDS = 3;
const ROUND_TIME = 6000;
/** The share of a core that the page may use beyond two bare media elements. */
const MOST_WORK = 0.05;
const CUTS = 20;
/** In seconds. */
const FARTHEST_CUT = 0.02;

export async function benchMix(): Promise<BenchRow[]> {
  const server = await startPracticeServer({ accounts: ['lena'] });
  // What is known of the songs, the benchmark says itself.
  server.fault('POST /api/mix/info', { missing: true });
  const program = await startProgram({ server: server.address });
  try {
    const page = await program.page('main');
    await signIn(page);
    await bringHelper(page);
    await listen(page);
    await page.locator('[data-view="library"]').click();
    const cuts: number[] = [];
    await knowSongs(page, 'cold');
    for (let cut = 0; cut < CUTS; cut++) cuts.push(await missCut(page));
    await knowSongs(page, 'dj');
    return [
      {
        name: `${FARTHEST_CUT * 1000} ms against the time between a planned cut and the next song's first sound`,
        ratio: FARTHEST_CUT / median(cuts),
        limit: 1,
      },
      {
        name: 'unused part of a core during a mix in a hidden window, against two bare media elements',
        ratio: 1 - (await workBeyondBareElements(program, page)),
        limit: 1 - MOST_WORK,
      },
    ];
  } finally {
    await program.close();
    await server.stop();
  }
}

/** Puts the player's element on the window, and an analyser that hears it alone. */
function listen(page: Page): Promise<void> {
  return page.evaluate(() => {
    const { play } = HTMLMediaElement.prototype;
    HTMLMediaElement.prototype.play = function () {
      HTMLMediaElement.prototype.play = play;
      Object.assign(window, { player: this });
      return play.call(this);
    };
    // The first gain of the player's chain is the one that transitions move.
    const { GainNode: Gain } = window;
    window.GainNode = class extends Gain {
      constructor(context: BaseAudioContext, options?: GainOptions) {
        super(context, options);
        window.GainNode = Gain;
        const ear = new AnalyserNode(context, { fftSize: 32_768 });
        this.connect(ear);
        Object.assign(window, { ear });
      }
    };
  });
}

/** Analyses with which the planner cuts, or blends for phrases. */
function knowSongs(page: Page, kind: 'cold' | 'dj'): Promise<void> {
  const bars = kind === 'dj' ? 16 : 0;
  const analysis: Partial<MixAnalysis> = {
    v: 6,
    src: 'server',
    bpm: 130,
    confidence: 1,
    beatOffset: 0,
    key: '8A',
    loudness: -9,
    energy: 0.7,
    style: 'edm',
    cueIn: 0,
    beatStart: 0,
    mainStart: (bars * 240) / 130,
    mainEnd: 120,
    mainEnds: [120],
    introBars: bars,
    outroBars: bars,
    introKind: kind,
    outroKind: kind,
    introLead: 0.1,
    outroLead: 0.1,
  };
  return page.evaluate(
    ([songs, analysis]) => {
      for (const song of songs) window.KavoronMixAnalyzer?.put(song, { ...analysis } as MixAnalysis);
      window.KavoronCrossfade?.set({ mode: 'smart', order: 0 });
    },
    [SONGS, analysis] as const,
  );
}

/** Plays the first song from shortly before its end on; completes when the mix has begun. */
async function beginMix(page: Page): Promise<void> {
  await page.evaluate(async (song) => {
    const heard = new Promise((resolve) => window.addEventListener('kavoron-mix', resolve, { once: true }));
    document.querySelector<HTMLElement>('#libraryRows .row')?.click();
    const player: HTMLAudioElement = await new Promise((resolve) => {
      const looking = setInterval(() => {
        const player: HTMLAudioElement | undefined = Reflect.get(window, 'player');
        if (!player?.src.includes(encodeURIComponent(song)) || player.currentTime < 0.1) return;
        clearInterval(looking);
        resolve(player);
      }, 20);
    });
    player.currentTime = 114;
    await heard;
  }, SONGS[0] ?? '');
}

/** By how many seconds the next song's first sound misses the time of the old one at which it was to come. */
async function missCut(page: Page): Promise<number> {
  await beginMix(page);
  return page.evaluate(async () => {
    const ear: AnalyserNode = Reflect.get(window, 'ear');
    const { context } = ear;
    const engine = window.KavoronCrossfade?._state as { ghost?: { audio: HTMLAudioElement } } | undefined;
    const ghost = engine?.ghost;
    if (!ghost) throw new Error('There is no mix');
    const samples = new Float32Array(ear.fftSize);
    const planned: number[] = [];
    for (;;) {
      planned.push(context.currentTime + 120 - ghost.audio.currentTime);
      ear.getFloatTimeDomainData(samples);
      const first = samples.findIndex((sample) => Math.abs(sample) > 0.005);
      // At first it still remembers the old song.
      if (first > 0 && samples.subarray(0, first).length > 2000) {
        const heard = context.currentTime - (samples.length - first) / context.sampleRate;
        const middle = planned.sort((a, b) => a - b)[Math.floor(planned.length / 2)] ?? 0;
        return Math.abs(heard - middle);
      }
      await new Promise((resolve) => setTimeout(resolve, 10));
    }
  });
}

/** The share of one core. Both take turns, so that a busy moment strikes both. */
async function workBeyondBareElements(program: Program, page: Page): Promise<number> {
  await program.app.evaluate(({ BrowserWindow }) => {
    for (const window of BrowserWindow.getAllWindows()) window.hide();
    const webPreferences = { backgroundThrottling: false };
    return new BrowserWindow({ show: false, webPreferences }).loadURL('data:text/html,<title>Bare</title>');
  });
  const bare = program.app.windows().find((window) => window.url().startsWith('data:'));
  if (!bare) throw new Error('The bare page did not open');
  await bringHelper(bare);
  const token = await page.evaluate(() => localStorage.getItem('kavoron_auth_token') ?? '');
  await bare.evaluate(
    (addresses) => {
      const elements = addresses.map((address) => new Audio(address));
      Object.assign(window, {
        toggle: () => Promise.all(elements.map((each) => (each.paused ? each.play() : each.pause()))),
      });
    },
    SONGS.map((song) => `kavoron-media://track/1/${encodeURIComponent(song)}?token=${token}`),
  );
  const toggle = () => bare.evaluate(() => Reflect.get(window, 'toggle')());

  const differences: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    await beginMix(page);
    await page.waitForTimeout(2500);
    const ours = await workDuring(page, ROUND_TIME);
    await page.evaluate(() => (Reflect.get(window, 'player') as HTMLAudioElement).pause());
    await toggle();
    await bare.waitForTimeout(2500);
    differences.push(ours - (await workDuring(bare, ROUND_TIME)));
    await toggle();
  }
  return median(differences);
}
