// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { parseSetup, readLightSettings, saveSoon } from './light-settings';

const KEY = 'kavoron_licht_v1';
const store = (settings: object) => localStorage.setItem(KEY, JSON.stringify(settings));
const stored = () => JSON.parse(localStorage.getItem(KEY) ?? 'null');

const ch = [{ t: 'r' }, { t: 'sh', s: [1, 2] }];

beforeEach(() => localStorage.clear());

it('fills the gaps of what was stored, keeps what it does not know, and drops what is no fixture', () => {
  store({
    ran: true,
    master: 'hell',
    room: { w: 9, d: 1e9 },
    iface: { host: '10.0.0.9' },
    skip: null,
    fixtures: [
      { id: 'a', name: ['<b>'], addr: 4, ch: [...ch, null, { t: 'cw', s: 5, h: 1e9 }] },
      { id: 'b', addr: 4 },
      { id: 'c', addr: '4', ch },
      { addr: 4, ch },
      null,
    ],
    imported: [
      { id: 'x', n: 'X', modes: [{ n: '', c: [null, ...ch] }] },
      { id: 'y', n: 'Y', modes: [{}] },
    ],
  });
  const settings = readLightSettings();
  expect(settings).toMatchObject({
    ran: true,
    master: 1,
    skip: [],
    room: { w: 9, d: 40, h: 2.8 },
    iface: { type: 'none', host: '10.0.0.9' },
  });
  expect(settings.fixtures).toEqual([
    expect.objectContaining({ id: 'a', name: '', pr: 540, k: 'other', ch: [...ch, { t: 'x' }, { t: 'cw' }] }),
  ]);
  expect(settings.imported).toEqual([{ id: 'x', n: 'X', modes: [{ n: '', c: [{ t: 'x' }, ...ch] }] }]);
});

it.each(['0.00001', '-30', '1e999'])('sends lamps as much as usual where the rate is %s', (rate) => {
  const text = `{ "rate": ${rate}, "fixtures": [] }`;
  localStorage.setItem(KEY, text);
  expect([readLightSettings().rate, parseSetup(text, { on: true }).rate]).toEqual([40, 40]);
});

it('frees a known fixture from its slowest speed once', () => {
  const slow = Array.from({ length: 56 }, () => ({ t: 'x', v: 255 }));
  store({ fixtures: [{ id: 'a', addr: 1, pid: 'cameo/hydrabeam-4000-rgbw', ch: slow }] });
  const settings = readLightSettings();
  const fast = settings.fixtures[0]?.ch.flatMap(({ v }, index) => (v === 0 ? [index] : []));
  expect(fast).toEqual([4, 18, 32, 46]);
  settings.fixtures[0]?.ch.splice(4, 1, { t: 'x', v: 255 });
  store(settings);
  expect(readLightSettings()).toEqual(settings);
});

it('takes a setup over, but neither starts the lights with it nor takes what is none', () => {
  const current = readLightSettings();
  const setup = { on: true, show: true, palette: 'cool', fixtures: [{ id: 'a', addr: 1, ch }] };
  expect(parseSetup(JSON.stringify(setup), current)).toMatchObject({ on: false, palette: 'cool' });
  for (const text of ['null', '[]', '{}', '{"fixtures":{}}', '{"fixtures":[{"id":"a","addr":1}]}']) {
    expect(() => parseSetup(text, current), text).toThrow('Format');
  }
});

it('writes only the last of many changes', () => {
  vi.useFakeTimers();
  const settings = readLightSettings();
  for (const master of [0.1, 0.2, 0.3]) {
    saveSoon(Object.assign(settings, { master }));
    vi.advanceTimersByTime(200);
    expect(stored()).toBeNull();
  }
  vi.advanceTimersByTime(100);
  expect(stored()).toMatchObject({ master: 0.3 });
  vi.useRealTimers();
});
