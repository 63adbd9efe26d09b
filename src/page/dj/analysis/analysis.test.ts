// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import type { MixAnalysis, MixAnalyzer } from '../../facades/dj';

/** Stands for the browser's: the test answers in its place. */
class FakeWorker extends EventTarget {
  static running: FakeWorker[] = [];
  address = '';
  postMessage(address: string): void {
    this.address = address;
    FakeWorker.running.push(this);
  }
  terminate(): void {
    FakeWorker.running = FakeWorker.running.filter((other) => other !== this);
  }
  answer(data: { result: MixAnalysis | null } | { failure: string }): void {
    this.dispatchEvent(new MessageEvent('message', { data }));
  }
}
vi.stubGlobal('Worker', FakeWorker);

import { provide, state } from '../../core/page';
import { tellPlayingChange } from '../../player/playback/what-plays';
import { startAnalysis } from './analysis';

const KEY = 'kavoron_mix_analysis_v4';
const found = { bpm: 126, confidence: 1, energy: 0.7, kicks: 2.1, bass: 0.4, v: 4 } as MixAnalysis;
const fromServer = { ...found, v: 6, src: 'server', style: 'rock' } as MixAnalysis;
const stored = (): Record<string, MixAnalysis> => JSON.parse(localStorage.getItem(KEY) ?? 'null');

startAnalysis();
const analyzer = window.KavoronMixAnalyzer as MixAnalyzer;

/** The address of the track that is being analysed, once all that was asked has begun. */
async function running(): Promise<string[]> {
  await new Promise((resolve) => setTimeout(resolve));
  return FakeWorker.running.map(({ address }) => address);
}
const finish = (data: Parameters<FakeWorker['answer']>[0]) => FakeWorker.running[0]?.answer(data);

beforeEach(() => {
  provide(state, { currentTrackName: null });
  analyzer.clear();
});

it('analyses a track once for all who ask, and keeps what it found', async () => {
  const asked = [analyzer.analyze('a.mp3', 'media:a'), analyzer.analyze('a.mp3', 'media:a')];
  expect(await running()).toEqual(['media:a']);
  expect([analyzer.isPending('a.mp3'), analyzer.get('a.mp3')]).toEqual([true, null]);
  finish({ result: { ...found } });
  const record = { ...found, style: 'edm' };
  expect(await Promise.all(asked)).toEqual([record, record]);
  expect(stored()).toEqual({ 'a.mp3': record });
  expect(analyzer.isPending('a.mp3')).toBe(false);
  expect(await analyzer.analyze('a.mp3', 'media:a')).toEqual(record);
  expect(await running()).toEqual([]);
});

it('takes one track after the other, what plays first', async () => {
  const asked = ['a', 'b', 'c', 'd'].map((name) => analyzer.analyze(name, `media:${name}`));
  provide(state, { currentTrackName: 'c' });
  const order: string[] = [];
  for (let now = await running(); now.length > 0; now = await running()) {
    order.push(...now);
    finish({ result: null });
  }
  expect(order).toEqual(['media:a', 'media:c', 'media:b', 'media:d']);
  expect(await Promise.all(asked)).toEqual([null, null, null, null]);
});

it('ends the work on a song that is left, and begins with the one that plays', async () => {
  const asked = ['a', 'b', 'c'].map((name) => analyzer.analyze(name, `media:${name}`));
  const order = [];
  for (const currentTrackName of ['a', 'b', 'c']) {
    provide(state, { currentTrackName });
    tellPlayingChange();
    order.push(await running());
  }
  expect(order).toEqual([['media:a'], ['media:b'], ['media:c']]);
  expect(await Promise.all(asked.slice(0, 2))).toEqual([null, null]);
  expect(analyzer.isPending('a')).toBe(false);
  finish({ result: { ...found } });
  expect(await asked[2]).toMatchObject(found);
});

it('gives null for a file that fails, and tries again the next time', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  for (const attempt of [1, 2]) {
    const asked = analyzer.analyze('a.mp3', 'media:a');
    expect(await running()).toEqual(['media:a']);
    finish({ failure: 'HTTP 404' });
    expect(await asked).toBeNull();
    expect(warn).toHaveBeenCalledTimes(attempt);
  }
  expect(warn).toHaveBeenLastCalledWith('[Smart-Mix] Analyse fehlgeschlagen:', 'a.mp3', 'HTTP 404');
});

it("keeps the server's analysis when one of the device ends later, and begins none beside it", async () => {
  const asked = ['a', 'b'].map((name) => analyzer.analyze(name, `media:${name}`));
  await running();
  for (const name of ['a', 'b']) analyzer.put(name, fromServer);
  finish({ result: { ...found } });
  expect(await Promise.all(asked)).toEqual([fromServer, fromServer]);
  expect([await running(), analyzer.get('a')]).toEqual([[], fromServer]);
});

it('stores what the server sends in one go, and forgets the track that was added first', () => {
  vi.useFakeTimers();
  for (let i = 0; i <= 3000; i++) analyzer.put(`${i}.mp3`, { ...found });
  // A new analysis of an old track leaves it where it is.
  analyzer.put('0.mp3', fromServer);
  vi.advanceTimersByTime(1499);
  expect(stored()).toEqual({});
  vi.advanceTimersByTime(1);
  vi.useRealTimers();
  expect([Object.keys(stored()).length, analyzer.get('0.mp3')]).toEqual([3000, null]);
  expect(analyzer.get('1.mp3')).toMatchObject({ style: 'edm' });
});

it('stores what has grown large when nobody sees the page any more, so that it never stops', () => {
  vi.useFakeTimers();
  const long = { ...fromServer, bars: { L: Array(1000).fill(5), K: [], t0: 0, len: 2 } };
  const putAndWait = (name: string) => {
    analyzer.put(name, { ...long });
    vi.advanceTimersByTime(1500);
    return name in stored();
  };
  for (let i = 0; i < 300; i++) analyzer.put(`${i}.mp3`, { ...long });
  expect([putAndWait('a'), putAndWait('b')]).toEqual([true, false]);
  dispatchEvent(new Event('pagehide'));
  expect(stored()).toHaveProperty('b');
  vi.useRealTimers();
});
