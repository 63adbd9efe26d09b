// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { state } from '../../core/page';
import { tellPlayingChange } from '../../player/playback/what-plays';
import { hangLights, startLights } from './fairy-lights';

vi.useFakeTimers();
startLights();
const strip = document.createElement('div');
const reading = { ok: true, level: 0.5, punch: 0, beat: false, beatId: 0, strength: 0 };
let looks = 0;
vi.mock(import('../../dj/beat/beat'), async (original) => ({
  ...(await original()),
  readBeat() {
    looks++;
    return reading;
  },
}));

const bulbs = () => strip.querySelectorAll('.season-bulbs > .ph0 > i').length;
function widen(width: number): void {
  window.innerWidth = width;
  window.dispatchEvent(new Event('resize'));
}

beforeEach(() => hangLights(strip, null));

it.each([
  [150, 6, 2],
  [1400, 41, 11],
])('hangs a window %i pixels wide with %i bulbs in %i arcs', (width, count, arcs) => {
  widen(width);
  hangLights(strip, 'xmas');
  expect([bulbs(), strip.querySelector('path')?.getAttribute('d')?.match(/Q/g)?.length]).toEqual([
    count,
    arcs,
  ]);
});

it('keeps its bulbs while the window changes a little', () => {
  widen(1000);
  hangLights(strip, 'silvester');
  const first = strip.firstChild;
  widen(1030);
  expect(strip.firstChild).toBe(first);
  widen(1031);
  expect(strip.firstChild).not.toBe(first);
  hangLights(strip, 'ostern');
  expect([strip.childNodes.length, strip.getAttribute('style')]).toEqual([0, null]);
});

it('steps and flashes with each kick, and rests without music or when nobody looks', () => {
  state.lastKnownPlaying = true;
  hangLights(strip, 'xmas');
  vi.advanceTimersByTime(500);
  const phase = Number(strip.dataset['ph']);
  reading.beatId++;
  vi.advanceTimersByTime(50);
  expect(strip.dataset['ph']).toBe(String((phase + 1) % 4));
  expect(Number(strip.style.getPropertyValue('--fl'))).toBeGreaterThan(0.4);
  vi.advanceTimersByTime(1000);
  expect([strip.dataset['ph'], strip.style.getPropertyValue('--fl')]).toEqual([
    String((phase + 1) % 4),
    '0.00',
  ]);

  document.documentElement.classList.add('unseen');
  vi.advanceTimersByTime(100);
  looks = 0;
  vi.advanceTimersByTime(1000);
  expect([looks, vi.getTimerCount()]).toEqual([0, 0]);
  document.documentElement.classList.remove('unseen');

  state.lastKnownPlaying = false;
  hangLights(strip, 'xmas');
  vi.advanceTimersByTime(5000);
  expect([strip.className, vi.getTimerCount()]).toEqual(['idle', 0]);
});

it('wakes up when the music does', async () => {
  state.lastKnownPlaying = false;
  hangLights(strip, 'xmas');
  vi.advanceTimersByTime(5000);
  state.lastKnownPlaying = true;
  tellPlayingChange();
  await Promise.resolve();
  vi.advanceTimersByTime(100);
  expect(strip.className).toBe('');
});
