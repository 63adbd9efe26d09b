// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { answerWith } from '../../../../test/page';
import { API, page, provide, state } from '../../core/page';
import { isSoundalikeQueue, startSoundalike, startSoundalikeRefill } from './sound-alike';
import '../playback/player-state';
import { playQueue } from '../queue/change-queue';

const SEED = 'Band - Eins.mp3';
const ASKED = { track: SEED, n: 30 };

let asked: unknown[] = [];
let toasts: string[] = [];
let answers: object[] = [];
const tracks = (...names: string[]) => ({ ok: true, seed: SEED, tracks: names.map((name) => ({ name })) });

provide(page, {
  request: answerWith((_, { json }) => {
    asked.push(json);
    return { ok: true, ...answers.shift() };
  }),
  showToast: (text) => toasts.push(text),
  renderNowPlaying: async () => {},
  renderQueuePanel() {},
});
const play = async (names: readonly string[], index: number) => {
  state.currentQueue = [...names];
  state.currentIndex = index;
  return { ok: true };
};
provide(API, { setQueue: play, updateQueue: play });
vi.useFakeTimers();
startSoundalikeRefill();

beforeEach(() => {
  asked = [];
  toasts = [];
  answers = [];
  state.currentQueue = [];
});

it('plays what sounds like a track, once the server is ready', async () => {
  answers = [
    { ok: false, pending: true },
    { ...tracks('A.mp3', 'B.mp3'), info: { bpm: 120, style: 'edm' } },
  ];
  const started = startSoundalike(SEED);
  await vi.advanceTimersByTimeAsync(6000);
  await started;
  expect(asked).toEqual([ASKED, ASKED]);
  expect(state.currentQueue).toEqual([SEED, 'A.mp3', 'B.mp3']);
  expect(toasts.at(-1)).toBe('„Klingt wie Band - Eins“ – 2 Songs · 120 BPM · EDM/House');
});

it('comes too late when something else was chosen meanwhile', async () => {
  answers = [{ ok: false, pending: true }, tracks('A.mp3')];
  const started = startSoundalike(SEED);
  await vi.advanceTimersByTimeAsync(1000);
  await playQueue(['Gewählt.mp3']);
  await vi.advanceTimersByTimeAsync(6000);
  await started;
  expect(state.currentQueue).toEqual(['Gewählt.mp3']);
});

it('changes nothing when it finds nothing', async () => {
  state.currentQueue = ['Alt.mp3'];
  answers = [tracks(), { ok: false, error: 'Kaputt' }];
  await startSoundalike(SEED);
  await startSoundalike(SEED);
  await startSoundalike('Ein Sender');
  expect(state.currentQueue).toEqual(['Alt.mp3']);
  expect(toasts.filter((text) => !text.startsWith('Suche'))).toEqual([
    'Noch zu wenige analysierte Songs – der Server analysiert deine Bibliothek gerade',
    'Kaputt',
    'Nur für Songs aus deiner Bibliothek',
  ]);
});

it.each([
  ['another one', () => play(['Anderes.mp3'], 0)],
  ['another one with the same song in front', () => playQueue([SEED, 'A.mp3'], 1)],
])('asks for more when two entries are left, until the queue is %s', async (_, playOther) => {
  answers = [tracks('A.mp3', 'B.mp3', 'C.mp3'), tracks('B.mp3', 'D.mp3')];
  await startSoundalike(SEED);
  await vi.advanceTimersByTimeAsync(5000);
  expect(asked).toHaveLength(1);

  state.currentIndex = 1;
  await vi.advanceTimersByTimeAsync(5000);
  expect(asked[1]).toEqual({ track: 'C.mp3', n: 20, exclude: [SEED, 'A.mp3', 'B.mp3', 'C.mp3'] });
  expect(state.currentQueue).toEqual([SEED, 'A.mp3', 'B.mp3', 'C.mp3', 'D.mp3']);
  expect(state.currentIndex).toBe(1);

  expect(isSoundalikeQueue()).toBe(true);

  await playOther();
  expect(isSoundalikeQueue()).toBe(false);
  await vi.advanceTimersByTimeAsync(10_000);
  await play([SEED], 0);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(asked).toHaveLength(2);
});
