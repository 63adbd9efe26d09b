/** Changes of songs as they are heard, behind the equalizer; the songs are tones, each of one pitch. */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';
import type { MixAnalysis, TransitionSettings } from '../src/page/facades/dj';
import { launch } from './launch';

/**
 * One program serves all tests of the file, in turn. Settings, queue and media cache carry over
 * from one to the next, so a test that depends on a mode sets it before its mix.
 */
const program = await launch({ server: { accounts: ['lena'] }, as: 'lena' }, afterAll);
const main = await program.page('main');
// What is known of the songs, the test says itself.
program.server.fault('POST /api/mix/info', { missing: true });

/** On a busy machine the sound itself may stutter. */
const heard = { retry: 2 };

interface Rig {
  /**
   * The element that plays first, and a placeholder until then. When a mix starts it is given the
   * next song, while the engine's ghost plays the old one on.
   */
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
/**
 * What the tests read of the crossfade's state. ghost holds the old song's element during a
 * transition, and may be there some time before the page has the class kav-mixing; qSnap lists the
 * queue's songs by the name that also ends their URL.
 */
interface Engine {
  ghost: { audio: HTMLAudioElement } | null;
  qSnap: string[];
}

// The hooks must be in place before the page plays anything or builds its audio graph, since they
// catch the first call of each kind.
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
    // Put back at the first call, so a ghost that plays later doesn't take the player's place. A
    // plain function, since "this" has to be the element.
    HTMLMediaElement.prototype.play = function () {
      HTMLMediaElement.prototype.play = play;
      rig.player = this as HTMLAudioElement;
      return play.call(this);
    };
    const { AnalyserNode: Analyser } = window;
    // Catches the first analyser the page constructs and hangs a second one behind it, which hears
    // the same signal and leaves the page's own settings alone. The original class is put back at
    // once.
    window.AnalyserNode = class extends Analyser {
      constructor(context: BaseAudioContext, options?: AnalyserOptions) {
        super(context, options);
        window.AnalyserNode = Analyser;
        // Holds the newest 8192 samples, some 171 ms at 48,000 a second. Read about every 60 ms,
        // the windows overlap, so a short gap isn't lost between two reads.
        const ear = new Analyser(context, { fftSize: 8192 });
        this.connect(ear);
        const samples = new Float32Array(8192);
        // A hundredth of a second: at 48,000 samples a second that is 480, so 17 whole pieces fit.
        // The 32 samples left at the end come up again in the next read.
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

const engine = () =>
  main.evaluate(() => {
    const { ghost, qSnap } = (window.KavoronCrossfade as { _state: Engine })._state;
    return { isMixing: ghost !== null, queue: qSnap };
  });

const change = (settings: Partial<TransitionSettings>) =>
  main.evaluate((settings) => window.KavoronCrossfade?.set(settings), settings);

const seekTo = (time: number) =>
  main.evaluate(async (time) => {
    const { player } = window.rig;
    // Until then what is heard may be the end of the song before.
    while (player.readyState === 0) await new Promise((resolve) => setTimeout(resolve, 20));
    // Below 0 it counts from the end: -8 in a song of 200 seconds gives 192. Without metadata the
    // duration would be NaN, which currentTime refuses.
    player.currentTime = time < 0 ? player.duration + time : time;
  }, time);

/** The entry of the queue that the player has loaded, whether it can be heard, and what is left of the mix. */
async function look() {
  const { isMixing, queue } = await engine();
  return main.evaluate(
    ([queue, isMixing]) => {
      const { player, level } = window.rig;
      // Cuts off what precedes the last slash and the query, and decodes afterwards, so that an
      // encoded slash in a name survives: /file/A%20b.mp3?x=1 becomes A b.mp3.
      const track = decodeURIComponent(player.src.replace(/^.*\/|\?.*$/g, ''));
      const leftovers =
        isMixing || document.body.classList.contains('kav-mixing') || player.playbackRate !== 1;
      return { entry: queue.indexOf(track), sounds: level > 0.05, leftovers };
    },
    [queue, isMixing] as const,
  );
}

/** Plays the library's first song from there on; below 0 that counts from its end. */
async function playFrom(time: number): Promise<void> {
  await main.locator('#libraryRows .row').first().click();
  // Waits out a mix that an earlier test left running, so that the seek reaches the first song.
  await expect.poll(look).toMatchObject({ entry: 0, sounds: true, leftovers: false });
  await seekTo(time);
}

/** Waits until the second song is heard beside the first. */
async function hearBoth(): Promise<void> {
  await main.waitForFunction(
    () => document.body.classList.contains('kav-mixing') && window.rig.player.currentTime > 1,
  );
  expect(await look()).toMatchObject({ entry: 1, sounds: true, leftovers: true });
}

const listenForGaps = () =>
  main.evaluate(() => {
    // Above the level of a tone, so the next measured piece replaces it. To be called once music
    // plays, or the silence before it would count.
    window.rig.quietest = 1;
  });
const quietest = () => main.evaluate(() => window.rig.quietest);

// First, since a player can go on with a song that it has heard before, though that is gone.
test.for([
  { what: 'before the music stops', goesOn: false },
  { what: 'beside the one after that', goesOn: true },
])('the old song plays to its end when the next one is gone: $what', heard, async ({ goesOn }) => {
  await change({ mode: 'crossfade', seconds: 5, normalize: false });
  const [first = '', second = ''] = await main.locator('#libraryRows .row-title').allTextContents();
  const library = program.server.world.account('lena')?.music.library;
  const songs = [...(library ?? [])];
  onTestFinished(() => {
    // Emptied first, since a deleted song set again would go to the end of the Map and change the
    // library's order.
    library?.clear();
    for (const [name, song] of songs) library?.set(name, song);
  });
  for (const [name] of songs) {
    // With goesOn just the second song goes, and the one after it can step in; otherwise
    // everything but the first goes, so the music has to end with it.
    if (goesOn ? name.includes(second) : !name.includes(first)) library?.delete(name);
  }
  // Until then one of those that are gone may play, and would be kept again.
  await playFrom(0);
  await main.evaluate(() => window.DesktopBridge?.clearMediaCache());
  await playFrom(-11);
  await main.waitForTimeout(1500);
  await listenForGaps();
  const [unheard, quietest] = await main.evaluate(async () => {
    const { _state } = window.KavoronCrossfade as { _state: Engine };
    const moment = () => new Promise((resolve) => setTimeout(resolve, 20));
    while (!_state.ghost) await moment();
    let left = 15;
    let quietest = 1;
    // A ghost dropped too early ends the loop with more than a second left, which fails the check
    // below.
    while (_state.ghost && left > 0.5) {
      const { audio } = _state.ghost;
      left = audio.duration - audio.currentTime || left;
      // Two tones of one pitch may silence each other.
      if (!document.body.classList.contains('kav-mixing')) quietest = window.rig.quietest;
      await moment();
    }
    return [left, quietest];
  });
  expect(unheard).toBeLessThan(1);
  expect(quietest).toBeGreaterThan(0.03);
  await expect.poll(look).toMatchObject({ sounds: goesOn, leftovers: false });
});

test(
  'a planned mix keeps the beats together and the music going, and leaves nothing behind',
  heard,
  async () => {
    await playFrom(0);
    const { queue } = await engine();
    await main.evaluate(
      (songs) => {
        // A bar of four beats lasts 240 / bpm seconds, 1.85 at 130, so the first song's main part
        // ends after 64 bars at 118.25 seconds; the seek below goes to six seconds before that.
        // The tempos differ, so the beats stay together only if the mix adapts one to the other.
        for (const [index, song] of songs.entries()) {
          const bars = 8;
          const bpm = index ? 133 : 130;
          window.KavoronMixAnalyzer?.put(song, {
            v: 6,
            src: 'server',
            bpm,
            confidence: 1,
            beatOffset: 0.1,
            key: '8A',
            loudness: -9,
            energy: 0.7,
            style: 'edm',
            cueIn: 0.1,
            beatStart: 0.1,
            mainStart: 0.1 + (bars * 240) / bpm,
            mainEnd: 0.1 + (64 * 240) / bpm,
            introBars: bars,
            outroBars: bars,
            introKind: 'dj',
            outroKind: 'dj',
            introLead: 0.1,
            outroLead: 0.1,
          } as MixAnalysis);
        }
      },
      queue.slice(0, 2),
    );
    await change({ mode: 'smart', normalize: false, order: 0 });
    await seekTo(0.1 + (64 * 240) / 130 - 6);
    await main.waitForTimeout(1500);
    await listenForGaps();
    await hearBoth();
    await main.waitForTimeout(1500);

    const apart = await main.evaluate(async () => {
      const { ghost } = (window.KavoronCrossfade as { _state: Engine })._state;
      const farthest: number[] = [];
      while (ghost && document.body.classList.contains('kav-mixing')) {
        // Each position becomes beats since the first beat; in step, the difference is a whole
        // number. A difference of 3.95 is 0.05 beats off, or 0.023 seconds at 130 bpm.
        const beats =
          ((ghost.audio.currentTime - 0.1) * 130 - (window.rig.player.currentTime - 0.1) * 133) / 60;
        farthest.push((Math.abs(beats - Math.round(beats)) * 60) / 130);
        await new Promise((resolve) => setTimeout(resolve, 50));
      }
      // Sorted from the largest, the worst fiftieth is passed over: of 100 values the third
      // counts. With none measured the result is 1, which fails.
      return farthest.sort((a, b) => b - a)[Math.floor(farthest.length / 50)] ?? 1;
    });
    // A slower song is heard some time before its position says so.
    expect(apart).toBeLessThan(0.04);
    await expect.poll(look).toEqual({ entry: 1, sounds: true, leftovers: false });
    expect(await quietest()).toBeGreaterThan(0.03);
  },
);

test.for([
  { what: 'next', act: () => main.locator('#dtbNextBtn').click(), entry: 2 },
  { what: 'previous', act: () => main.locator('#dtbPrevBtn').click(), entry: 0 },
  { what: 'pause', act: () => main.locator('#dtbPlayBtn').click(), entry: 1, sounds: false },
  { what: 'a jump in the song', act: () => seekTo(60), entry: 1 },
  { what: 'another song', act: () => main.locator('#libraryRows .row').nth(4).click(), entry: 4 },
  { what: 'no more transitions', act: () => change({ mode: 'off' }), entry: 1 },
])('in the middle of a mix, $what is heard at once', async ({ act, entry, sounds = true }) => {
  await change({ mode: 'crossfade', seconds: 5 });
  await playFrom(-8);
  await hearBoth();
  await act();
  // About four of the crossfade's five seconds are left at this point, so the limit of three keeps
  // a mix that just runs out from passing.
  await expect.poll(look, { timeout: 3000 }).toEqual({ entry, sounds, leftovers: false });
});

test('who skips while only the old song is heard gets the next one, not the one after it', async () => {
  await change({ mode: 'crossfade', seconds: 5 });
  await playFrom(-9.5);
  await main.evaluate(async () => {
    const { player } = window.rig;
    const { src } = player;
    // The player gets the next song's URL before that song is heard. The click happens in the page
    // itself, so it comes within this short span.
    while (player.src === src) await new Promise((resolve) => setTimeout(resolve, 10));
    document.getElementById('dtbNextBtn')?.click();
  });
  await expect.poll(look, { timeout: 3000 }).toEqual({ entry: 1, sounds: true, leftovers: false });
});

test('bars that the user repeats hold the song, even right before its mix', async () => {
  await change({ mode: 'crossfade', seconds: 5 });
  await playFrom(-9.5);
  await main.evaluate(async () => {
    const { _state } = window.KavoronCrossfade as { _state: Engine };
    // With a ghost the player has already turned to the next song, so the loop must bring the
    // first one back.
    while (!_state.ghost) await new Promise((resolve) => setTimeout(resolve, 20));
    window.KavoronHotCues?.startLoop(2);
  });
  await expect.poll(engine, { timeout: 4000 }).toMatchObject({ isMixing: false });
  expect(await look()).toMatchObject({ entry: 0, sounds: true });
  await main.evaluate(() => window.KavoronHotCues?.stopLoop());
});

test('a next song that comes late finds the old one still playing', heard, async () => {
  await change({ mode: 'crossfade', seconds: 8 });
  // Makes the page ask the server again, where the delay can hold the second song back.
  await main.evaluate(() => window.DesktopBridge?.clearMediaCache());
  await playFrom(-14.5);
  // The old song's own end is on its way before the server gets slow.
  await main.waitForFunction(() => !window.rig.player.seeking && window.rig.player.readyState === 4);
  const lift = program.server.fault('GET /api/library/file/:name', { delay: 5000 });
  await main.waitForTimeout(1500);
  await listenForGaps();
  await hearBoth();
  lift();
  expect(await quietest()).toBeGreaterThan(0.03);
  await expect.poll(look).toEqual({ entry: 1, sounds: true, leftovers: false });
});

test('a pause that was taken back, or overtaken by another song, stops nothing', async () => {
  await playFrom(0);
  await main.evaluate(async () => {
    const button = document.getElementById('dtbPlayBtn');
    button?.click();
    await new Promise((resolve) => setTimeout(resolve, 100));
    button?.click();
  });
  await main.waitForTimeout(600);
  expect(await look()).toMatchObject({ entry: 0, sounds: true });
  await main.locator('#dtbPlayBtn').click();
  await main.locator('#dtbNextBtn').click();
  // Waits first, since a pause still on its way could stop the new song after an early look had
  // passed.
  await main.waitForTimeout(600);
  await expect.poll(look).toMatchObject({ entry: 1, sounds: true });
});
