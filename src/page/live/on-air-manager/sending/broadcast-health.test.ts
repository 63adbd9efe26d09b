// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { BroadcastHealth } from './broadcast-health';

let health: BroadcastHealth;
const pictures = { label: 'Studio', fps: 29.7, drops: 0, busy: 3 };

beforeEach(() => {
  vi.useFakeTimers();
  health = new BroadcastHealth();
});

it('says how much gets through, as an average of the last seconds', () => {
  for (let second = 0; second < 120; second++) {
    health.arrived(second < 30 ? 1_000_000 : 250_000, 80, { speed: 1.2, copy: true });
    vi.advanceTimersByTime(1000);
    health.check(pictures);
  }
  expect(health.check(pictures)).toBe('↑ 2,0 Mbit/s · 80 ms · Server 1,20× · Studio 30 fps');
  health.arrived(0, 80, { speed: 1.2, read_ms: 12 });
  health.waits(3);
  expect(health.check({ ...pictures, drops: 4, busy: 40 })).toContain(
    '80 ms (davon Netz 12 ms) · Server 1,20× (rechnet um) · Rückstand 3 s · Studio 30 fps (4 ausgelassen) · App ausgelastet 40 ms',
  );
});

it('leaves a warning for some seconds, whatever comes meanwhile', () => {
  health.lost();
  health.waits(9);
  expect(health.warning).toMatch('Verbindung wackelt');
  vi.advanceTimersByTime(4000);
  health.waits(9);
  expect(health.warning).toMatch('Dein Upload ist zu langsam');
  vi.advanceTimersByTime(4000);
  health.waits(0);
  expect(health.warning).toBe('');
});

it('warns once of a server that converts too slowly', () => {
  const check = (times: number) => {
    for (let count = 0; count < times; count++) health.check(pictures);
    return health.warning;
  };
  health.arrived(1, 1, { speed: 0.7, copy: true });
  expect(check(10)).toBe('');
  health.arrived(1, 1, { speed: 0.7, copy: false });
  expect(check(5)).toBe('');
  expect(check(1)).toMatch('nicht in Echtzeit');
  vi.advanceTimersByTime(4000);
  health.waits(0);
  expect(check(10)).toBe('');
});
