// @vitest-environment happy-dom
import { beforeEach, expect, it, test, vi } from 'vitest';
import { API, page, provide, state } from '../../core/page';
import type { Connect } from '../../facades/account';
import type { MixAnalysis, SongMapRecord } from '../../facades/dj';
import '../../modules';
import type { PlayerStateRecord } from '../../server/player-operations';
import { html, render } from '../../ui/markup/markup';
import { startHotCues } from './hot-cues';

const TRACK = 'Band - Song.mp3';
const showToast = vi.fn();
const audio = { currentTime: 0, duration: 200 };
for (const key of ['currentTime', 'duration'] as const) {
  Object.defineProperty(state.audioEl, key, {
    get: () => audio[key],
    set: (value: number) => {
      audio[key] = value;
    },
  });
}

let map: Partial<SongMapRecord> | null;
let energies: Readonly<Record<string, number>> = {};
vi.mock(import('../song-map/song-map'), async (original) => ({
  ...(await original()),
  songMapOf: (name) => (name === TRACK ? (map as SongMapRecord) : null),
}));
vi.mock(import('../analysis/analysis'), async (original) => ({
  ...(await original()),
  analysisOf: (name) => (name in energies ? ({ energy: energies[name], bpm: 90 } as MixAnalysis) : null),
}));

render(
  document.body,
  html`<aside id="queuePanel"></aside>${['npSeek', 'fsSeek', 'dtbSeek'].map((id) => html`<div id="${id}"></div>`)}`,
);
startHotCues();
const cues = window.KavoronHotCues as NonNullable<typeof window.KavoronHotCues>;

beforeEach(() => {
  vi.useFakeTimers();
  showToast.mockClear();
  provide(page, { showToast, renderQueuePanel() {} });
  provide(API, {
    updateQueue: async () => ({ ok: true }),
    playerState: async () => ({ playing: true }) as PlayerStateRecord,
    async seek(ms) {
      audio.currentTime = ms / 1000;
      return { ok: true };
    },
  });
  cues.stopLoop();
  for (const i of [0, 1, 2, 3]) cues.delCue(i);
  Object.assign(state, { currentTrackName: TRACK, shuffleOn: false });
  map = null;
});

const press = (code: string, options: KeyboardEventInit = {}, target: EventTarget = document.body) =>
  target.dispatchEvent(new KeyboardEvent('keydown', { code, bubbles: true, cancelable: true, ...options }));
const sections = (...types: readonly string[]) =>
  types.map((type, i) => ({ s: 8 * i, e: 8 * i + 8, type })) as unknown as SongMapRecord['sections'];
const marks = () => document.querySelectorAll('#fsSeek .cue-mark').length;

test.for([
  [
    ['intro', 'drop', 'main', 'break', 'drop', 'outro'],
    [16, 48, 64, 80],
  ],
  [
    ['intro', 'drop', 'outro'],
    [16, 32],
  ],
  [
    ['break', 'drop', 'drop', 'build', 'main'],
    [16, 48],
  ],
  [['intro', 'main'], []],
] as const)('a song of %o has cues at %o seconds', ([types, times]) => {
  map = { bpm: 120, off: 0, sections: sections(...types) };
  expect(cues.cues(TRACK)).toEqual(times.map((t, i) => ({ i, t, auto: true })));
});

it('puts a cue of the user on the beat, in place of all that the map suggests', () => {
  map = { bpm: 120, off: 0.1, sections: sections('intro', 'drop', 'outro') };
  audio.currentTime = 61.23;
  press('Digit3', { shiftKey: true });
  expect(cues.cues(TRACK)).toEqual([{ i: 2, t: 61.1, auto: false }]);
  expect([marks(), showToast.mock.lastCall]).toEqual([1, ['Hot Cue C gesetzt']]);
  audio.currentTime = 5;
  press('Digit1');
  expect(audio.currentTime).toBe(5);
  press('Digit3');
  expect(audio.currentTime).toBe(61.1);
  cues.delCue(2);
  expect([cues.cues(TRACK).length, marks()]).toEqual([2, 2]);
});

it("keeps the user's cues over a restart", async () => {
  cues.setCue(1, 30);
  vi.resetModules();
  expect((await import('./cue-list')).cuesOf(TRACK)).toEqual([{ i: 1, t: 30, auto: false }]);
});

it('repeats whole bars, longer and shorter, until another song plays', () => {
  map = { bpm: 128, off: 0, sections: [] };
  audio.currentTime = 10.3;
  press('KeyL');
  expect(cues.loop).toEqual({ a: 9.375, b: 16.875, bars: 4, track: TRACK });
  audio.currentTime = 16.9;
  vi.advanceTimersByTime(10);
  expect(audio.currentTime).toBeCloseTo(9.4);
  press('BracketRight');
  expect(cues.loop).toMatchObject({ b: 24.375, bars: 8 });
  audio.currentTime = 20;
  for (let i = 0; i < 6; i++) press('BracketLeft');
  expect(cues.loop).toMatchObject({ a: 9.375, bars: 0.25 });
  expect([audio.currentTime, showToast.mock.lastCall]).toEqual([9.375, ['Loop: 1/4 Takte']]);
  state.currentTrackName = 'another.mp3';
  vi.advanceTimersByTime(10);
  expect(cues.loop).toBeNull();
});

it("sets cues where another device's music is, and leaves this one's element alone", () => {
  window.KavoronConnect = { state: { controlling: {} } } as unknown as Connect;
  state.lastPlaySnapshot = { name: TRACK, position_ms: 30_000, duration_ms: 90_000 };
  audio.currentTime = 5;
  press('Digit1', { shiftKey: true });
  expect(cues.cues(TRACK)).toMatchObject([{ t: 30 }]);
  press('KeyL');
  expect(cues.loop).toBeNull();
  delete window.KavoronConnect;
});

it('keeps a loop within the song, where it can come back', () => {
  map = { bpm: 120, off: 0, sections: [] };
  audio.currentTime = 195;
  cues.startLoop(4);
  expect(cues.loop).toMatchObject({ a: 194, b: 198, bars: 2 });
});

it('leaves the keys to whoever types, and to the light studio', () => {
  const field = document.body.appendChild(document.createElement('input'));
  press('KeyL', {}, field);
  press('KeyL', { ctrlKey: true });
  const studio = document.body.appendChild(Object.assign(document.createElement('div'), { id: 'liOv' }));
  studio.className = 'on';
  press('KeyL');
  studio.remove();
  expect(cues.loop).toBeNull();
});

test.for([
  { queue: 'x24135', known: '12345', order: 'x23451' },
  { queue: 'x2?4135!', known: '12345', order: 'x23451?!' },
  { queue: 'x21', known: '12', order: 'x21', notice: 'Zu wenige Songs in der Warteschlange' },
  { queue: '', known: '', order: '', notice: 'Die Warteschlange ist leer' },
])('the party curve makes $order of $queue', async ({ queue, known, order, notice }) => {
  energies = Object.fromEntries([...known].map((name) => [name, Number(name) / 10]));
  Object.assign(state, { currentQueue: [...queue], currentIndex: queue ? 0 : -1 });
  await cues.partyCurve();
  expect(state.currentQueue.join('')).toBe(order);
  if (notice) expect(showToast.mock.lastCall).toEqual([notice]);
});
