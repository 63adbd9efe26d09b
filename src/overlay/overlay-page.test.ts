// @vitest-environment happy-dom
import { readFileSync } from 'node:fs';
import { beforeEach, expect, it, vi } from 'vitest';
import type { DesignChanges } from '../shared/overlay-design';
import { mainColors } from './cover-colors';

vi.useFakeTimers();

const heard = new Map<string, (event: { data: string }) => void>();
vi.stubGlobal(
  'EventSource',
  class {
    addEventListener = (type: string, listener: (event: { data: string }) => void) =>
      heard.set(type, listener);
  },
);
const markup = readFileSync('src/overlay/index.html', 'utf8');
document.body.replaceChildren(...new DOMParser().parseFromString(markup, 'text/html').body.children);
await import('./index');

const tell = (type: string, data: object) => heard.get(type)?.({ data: JSON.stringify(data) });
const design = (changes: DesignChanges = {}) => tell('cfg', changes);
const textOf = (id: string) => document.getElementById(id)?.textContent;
const overlay = document.getElementById('w') as HTMLElement;
const card = document.getElementById('card') as HTMLElement;
const isShown = () => !overlay.classList.contains('hidden');

const song = { title: 'Nachtflug', artist: 'Mira', playing: true, position_ms: 60_000, duration_ms: 180_000 };
const play = (changes: Partial<typeof song> = {}) => tell('np', { ...song, ...changes });

beforeEach(() => {
  design();
  tell('np', { title: null, playing: false });
  vi.advanceTimersByTime(1000);
});

it('shows the first song at once, and of two quick changes the last one', () => {
  play();
  expect(textOf('title')).toBe('Nachtflug');
  vi.advanceTimersByTime(1000);
  expect(isShown()).toBe(true);
  play({ title: 'Neonmeer' });
  vi.advanceTimersByTime(200);
  play({ title: 'Neonmeer', artist: 'Juno' });
  expect([textOf('artist'), card.className]).toEqual(['Mira', 'out']);
  vi.advanceTimersByTime(200);
  expect([textOf('title'), textOf('artist'), card.className]).toEqual(['Neonmeer', 'Juno', 'in']);
  vi.advanceTimersByTime(1000);
  expect(card.className).toBe('');
});

it('does without a cover that fails, until it can be had', async () => {
  let hasServer = false;
  HTMLImageElement.prototype.decode = async () => {
    if (!hasServer) throw new Error('No picture');
  };
  const cover = () => card.style.getPropertyValue('--cover');
  tell('np', { ...song, art_url: '/api/art?v=1' });
  await vi.advanceTimersByTimeAsync(9000);
  expect(cover()).toBe('');
  design();
  expect(cover()).toBe('');
  hasServer = true;
  await vi.advanceTimersByTimeAsync(2000);
  expect(cover()).toContain('/api/art?v=1');
});

it('runs on with the song to its end, and stands still in a pause', () => {
  play();
  vi.advanceTimersByTime(20);
  expect([textOf('tc'), textOf('tt')]).toEqual(['1:00', '3:00']);
  vi.advanceTimersByTime(150_000);
  expect(textOf('tc')).toBe('3:00');
  play({ playing: false, position_ms: 90_000 });
  vi.advanceTimersByTime(2000);
  expect(textOf('tc')).toBe('1:30');
});

it('keeps room for the times of a song that is on its way, and needs none for the radio', () => {
  const hasTimes = () => {
    vi.advanceTimersByTime(20);
    return !overlay.classList.contains('endless');
  };
  tell('np', { ...song, position_ms: 0, duration_ms: 0, loading: true });
  expect([hasTimes(), textOf('tc')]).toEqual([true, '0:00']);
  tell('np', { ...song, duration_ms: 0, loading: true, live: true });
  expect(hasTimes()).toBe(false);
});

it('leaves with a longer pause and comes back with the music', () => {
  play();
  play({ playing: false });
  vi.advanceTimersByTime(2400);
  expect(isShown()).toBe(true);
  vi.advanceTimersByTime(200);
  expect(isShown()).toBe(false);
  play();
  vi.advanceTimersByTime(20);
  expect(isShown()).toBe(true);
});

it('pops up for a new song, and when the music goes on', () => {
  design({ anim: { popup: 8, autoHide: false } });
  play();
  vi.advanceTimersByTime(7900);
  expect(isShown()).toBe(true);
  vi.advanceTimersByTime(200);
  expect(isShown()).toBe(false);
  play({ playing: false });
  play();
  vi.advanceTimersByTime(20);
  expect(isShown()).toBe(true);
});

it('names who wished for the song, for as long as word of it is fresh', () => {
  const requests = { t: 'sr', connected: true, open: true, cmd: '!wunsch', now_by: 'lara', next: [] };
  const isWished = () => overlay.classList.contains('sr-wish');
  play();
  tell('ev', { ...requests, now_title: 'NACHTFLUG' });
  expect([isWished(), textOf('wish')?.trim(), textOf('srCmd')]).toEqual([
    true,
    'Wunsch von @lara',
    '!wunsch',
  ]);
  tell('ev', { ...requests, now_title: 'Neonmeer' });
  expect(isWished()).toBe(false);
  tell('ev', { ...requests, now_title: null });
  vi.advanceTimersByTime(31_000);
  design();
  expect([isWished(), overlay.classList.contains('sr-hint')]).toEqual([false, false]);
});

it('draws a foreign design without taking its texts for markup or style', () => {
  const evil = '"><img src=x onerror=alert(1)>;background:url(//evil.example)';
  const values = { layout: evil, anchor: evil, margin: evil, scale: '9e999', labelText: evil };
  const theme = { accent: evil, bgColor: evil, textColor: evil, radius: evil, font: evil, border: true };
  tell('cfg', { ...values, theme, anim: { change: evil }, viz: [], show: 7, fx: { particles: evil } });
  tell('ev', { t: 'sr', next: [{ title: evil, artist: evil, viewer: evil }], now_by: evil });
  play({ title: evil });
  vi.advanceTimersByTime(1000);
  expect(textOf('title')).toBe(evil);
  expect(document.querySelector('img')).toBeNull();
  const styles = [document.documentElement, ...document.querySelectorAll('[style]')].map((element) =>
    element.getAttribute('style'),
  );
  expect(styles.join()).not.toContain('evil');
  // So large a card would stall the streaming software.
  tell('cfg', { scale: 1e6, fx: { pulse: 0 } });
  vi.advanceTimersByTime(100);
  expect(overlay.style.transform).toContain('scale(5.0000)');
});

it('finds the two colours of a cover', () => {
  const pixels = (...colors: number[][]) => colors.flatMap((color) => [...color, 255]);
  const [red, blue] = [
    [235, 24, 24],
    [10, 10, 120],
  ];
  const [first, second] = mainColors(pixels(red, red, red, blue));
  expect(first.map(Math.round)).toEqual([235, 24, 24]);
  expect(second.map(Math.round)).toEqual([20, 20, 235]);
  expect(mainColors(pixels([40, 40, 40]))).toEqual([
    [0, 217, 255],
    [255, 0, 217],
  ]);
});
