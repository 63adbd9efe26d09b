// @vitest-environment happy-dom
/** What is found out about the songs ahead, and what the server hears of a mix. */
import { afterEach, beforeEach, describe, expect, it, test, vi } from 'vitest';
import { answerWith } from '../../../../test/page';
import { page, provide, state } from '../../core/page';
import { type AuthUser, setAuthUser } from '../../core/session';
import type { LastMix, MixAnalysis } from '../../facades/dj';
import '../../modules';
import { scheduleAnalysis } from './mix-info';
import { rateLastMix, startMixRating } from './mix-rating';
import { settings } from './transition-settings';
import { engine } from './transition-state';

interface Request {
  names: string[];
}
const known = new Map<string, MixAnalysis>();
let measured: string[];
let asked: string[][];
let answer: (request: Request) => object;
let ratings: object[];

vi.mock(import('../analysis/analysis'), async (original) => ({
  ...(await original()),
  analysisOf: (name) => known.get(name) ?? null,
  putAnalysis: (name, analysis) => void known.set(name, analysis),
  async analyzeTrack(name) {
    measured.push(name);
    const analysis = { v: 4 } as MixAnalysis;
    known.set(name, analysis);
    return analysis;
  },
}));

const served = { v: 6, src: 'server' } as MixAnalysis;
const all = ({ names }: Request) => ({
  ok: true,
  items: Object.fromEntries(names.map((name) => [name, served])),
  pending: [],
});

function play(queue: string[], index: number): void {
  Object.assign(state, { currentQueue: queue, currentIndex: index, currentTrackName: queue[index] });
}

beforeEach(() => {
  vi.useFakeTimers();
  known.clear();
  [measured, asked, ratings] = [[], [], []];
  answer = all;
  Object.assign(settings, { mode: 'smart', order: 3 });
  Object.assign(engine, { anDoneFor: null, learn: null, lastMix: null });
  Object.assign(state, { repeatMode: 'off' });
  provide(page, {
    request: answerWith((path, { json }) => {
      if (path === '/api/mix/feedback') {
        ratings.push(json as object);
        return { ok: true, n: 8 };
      }
      asked.push((json as Request).names);
      return answer(json as Request);
    }),
  });
});
afterEach(() => vi.useRealTimers());

const queue = ['a', 'b', 'c', 'd', 'e', 'f', 'g'];

test.for([
  { order: 5, index: 5, repeatMode: 'off', names: ['f', 'g'] },
  { order: 0, index: 0, repeatMode: 'off', names: ['a', 'b'] },
  { order: 5, index: 6, repeatMode: 'off', names: ['g'] },
  { order: 5, index: 6, repeatMode: 'all', names: ['g', 'a', 'b', 'c', 'd', 'e'] },
  { order: 5, index: 1, repeatMode: 'one', names: ['b'] },
] as const)('looks $order songs ahead of number $index with repeat $repeatMode', async (now) => {
  settings.order = now.order;
  state.repeatMode = now.repeatMode;
  play(queue, now.index);
  scheduleAnalysis();
  await vi.advanceTimersByTimeAsync(2000);
  expect(asked).toEqual([now.names]);
  expect(engine.anDoneFor).toBe(queue[now.index]);
  expect(measured).toEqual([]);
});

it('asks again for what takes the server long, and measures what it does not know', async () => {
  play(['a', 'b', 'c'], 0);
  answer = ({ names }) => ({
    ok: true,
    items: asked.length > 2 ? { b: served } : { a: served, c: null },
    pending: names.filter((name) => name === 'b' && asked.length < 3),
  });
  scheduleAnalysis();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(asked).toEqual([['a', 'b', 'c'], ['b'], ['b']]);
  expect(measured).toEqual(['c']);
});

it('stops with the song that it was for', async () => {
  play(['a', 'b'], 0);
  answer = ({ names }) => ({ ok: true, items: {}, pending: names });
  scheduleAnalysis();
  await vi.advanceTimersByTimeAsync(2000);
  play(['x'], 0);
  await vi.advanceTimersByTimeAsync(30_000);
  expect([asked.length, measured, engine.anDoneFor]).toEqual([1, [], null]);
});

it('learns from what the server says, but takes no rules that nobody can follow', async () => {
  play(['a'], 0);
  const rule = { avoid: ['echo'] };
  answer = () => ({
    ok: true,
    learn: { n: 7, b: { 'pop>pop|s': rule, 'edm>edm|s': { avoid: 5 }, x: null } },
  });
  scheduleAnalysis();
  await vi.advanceTimersByTimeAsync(2000);
  expect(engine.learn).toEqual({ n: 7, b: { 'pop>pop|s': rule } });
});

describe('a mix', () => {
  const mixed = (changes: Partial<LastMix> = {}) => {
    const mix = { id: 'a|b|1', from: 'a', to: 'b', at: Date.now(), L: 4, smart: true, tech: 'cut' };
    engine.lastMix = { ...mix, bucket: 'pop>pop|s', rated: null, ...changes } as LastMix;
    play(['a', 'b', 'c'], 1);
  };
  test.for([
    { what: 'a skip soon after it', skipAfter: 10, rating: { rating: -1, kind: 'skip' }, rated: 'skip' },
    { what: 'a skip later', skipAfter: 20, rating: undefined, rated: 'gone' },
    { what: 'hearing on', skipAfter: 60, rating: { rating: 1, kind: 'listen' }, rated: 'listen' },
    { what: 'a plain crossfade', skipAfter: 10, rating: undefined, rated: null, smart: false },
  ] as const)('is judged by $what', async ({ skipAfter, rating, rated, smart = true }) => {
    vi.spyOn(state.audioEl, 'paused', 'get').mockReturnValue(false);
    startMixRating();
    mixed({ smart });
    await vi.advanceTimersByTimeAsync(skipAfter * 1000);
    play(['a', 'b', 'c'], 2);
    await vi.advanceTimersByTimeAsync(30_000);
    expect(ratings).toEqual(rating ? [expect.objectContaining({ ...rating, bucket: 'pop>pop|s' })] : []);
    expect(engine.lastMix?.rated).toBe(rated);
  });

  it("takes the user's thumb, and then asks for no other sign", async () => {
    startMixRating();
    mixed();
    expect([rateLastMix(1, 'another'), rateLastMix(-1, 'a|b|1')]).toEqual([false, true]);
    play(['a', 'b', 'c'], 2);
    await vi.advanceTimersByTimeAsync(10_000);
    expect(ratings).toEqual([expect.objectContaining({ rating: -1, kind: 'thumb' })]);
    expect(engine.lastMix).toMatchObject({ rated: 'thumb', thumb: -1 });
  });

  it("isn't judged by another user, who ends its song by signing in", async () => {
    startMixRating();
    setAuthUser({ id: 1, name: 'Lena' } as AuthUser);
    mixed();
    setAuthUser({ id: 2, name: 'Jonas' } as AuthUser);
    play([], -1);
    await vi.advanceTimersByTimeAsync(10_000);
    expect(ratings).toEqual([]);
  });
});

// The last one: the server is left alone for a while.
it('measures all songs itself for ten minutes when the server fails', async () => {
  play(['a', 'b'], 0);
  answer = () => ({ ok: false });
  for (const minutes of [0, 9, 2]) {
    await vi.advanceTimersByTimeAsync(minutes * 60_000);
    scheduleAnalysis();
    await vi.advanceTimersByTimeAsync(2000);
  }
  expect(asked.length).toBe(2);
  expect(measured).toEqual(['a', 'b']);
});
