// @vitest-environment happy-dom
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import type { BridgeAnswer, DesktopBridge } from '../../../shared/bridge';
import { forgetGovee, sendColors } from './lamp-colors';
import { closeOrgb, connectOrgb, retryOrgb, status, watchOrgb } from './openrgb-status';
import { settings } from './rgb-settings';

type Answer = BridgeAnswer<'rgbOrgbConnect'>;

const KEYBOARD = { idx: 3, name: 'Tastatur', leds: 2 };
const CONNECTED: Answer = { ok: true, devices: [KEYBOARD, { idx: 4, name: 'Maus', leds: 1 }] };

let answers: Promise<Answer>[];
let sent: unknown[];
let lose: () => void;

beforeAll(() => void vi.useFakeTimers());

beforeEach(() => {
  answers = [];
  sent = [];
  window.DesktopBridge = {
    rgbOrgbConnect: () => answers.shift() ?? Promise.resolve(CONNECTED),
    rgbOrgbLeds: ({ idx, rgb }) => void sent.push([idx, ...rgb]),
    rgbOrgbClose() {},
    rgbUdp: ({ host, data }) =>
      void sent.push([host, ...(typeof data === 'string' ? [JSON.parse(data).msg] : data)]),
    onRgbOrgbLost: (callback) => {
      lose = callback;
    },
  } as Partial<DesktopBridge> as DesktopBridge;
  watchOrgb();
  Object.assign(settings, { govee: [], wled: [], orgb: { on: true, host: 'pc', port: 1, off: ['Maus'] } });
  closeOrgb();
  forgetGovee();
});

/** What is sent within the time, by steps of 25 ms, while all lights show this grey. */
function play(milliseconds: number, grey = 7): unknown[] {
  sent = [];
  for (let time = 0; time < milliseconds; time += 25) {
    vi.advanceTimersByTime(25);
    sendColors((count, out) => out.fill(grey, 0, 3 * count), performance.now());
    retryOrgb();
  }
  return sent;
}

it('gives each light of OpenRGB and WLED its colour, 20 times a second', async () => {
  await connectOrgb();
  settings.wled = [
    { ip: '10.0.0.1', leds: 0 },
    { ip: '10.0.0.2', leds: 9, off: true },
  ];
  const keyboard = [3, 7, 7, 7, 7, 7, 7];
  const strip = ['10.0.0.1', 2, 2, 7, 7, 7];
  expect(play(200).slice(0, 4)).toEqual([keyboard, strip, keyboard, strip]);
  expect(play(1000)).toHaveLength(40);
});

it("switches Govee's lamps on once, and tells them only new colours", () => {
  settings.govee = [
    { ip: '10.0.0.3', sku: 'H6199' },
    { ip: '10.0.0.4', sku: '', off: true },
  ];
  const command = (cmd: string, data: object) => ['10.0.0.3', { cmd, data }];
  const color = (grey: number) =>
    command('colorwc', { color: { r: grey, g: grey, b: grey }, colorTemInKelvin: 0 });
  const first = [command('turn', { value: 1 }), command('brightness', { value: 100 }), color(7)];
  expect(play(1000)).toEqual(first);
  expect(play(1000, 8)).toEqual([color(8)]);
  forgetGovee();
  expect(play(1000)).toEqual(first);
  // Removed and added again, as one does with a lamp that stays dark.
  settings.govee = [{ ip: '10.0.0.3', sku: '' }];
  expect(play(1000)).toEqual(first);
});

it('says when OpenRGB is lost, and comes back by itself', async () => {
  await connectOrgb();
  expect(status).toMatchObject({ orgb: 'ok', devices: CONNECTED.devices });
  lose();
  expect(status).toMatchObject({ orgb: 'err', devices: [], orgbErr: 'Keine Verbindung zu OpenRGB' });
  answers = [Promise.resolve({ ok: false, devices: [], error: 'ECONNREFUSED' })];
  expect(play(9900)).toEqual([]);
  expect(status.orgb).toBe('err');
  play(200);
  expect(status.orgb).toBe('wait');
  await vi.waitFor(() => expect(status.orgbErr).toContain('antwortet nicht'));
  play(10_100);
  await vi.waitFor(() => expect(status.orgb).toBe('ok'));
});

it('believes the latest news only', async () => {
  const { promise, answer } = later();
  answers = [promise];
  const first = connectOrgb();
  closeOrgb();
  answer(CONNECTED);
  await first;
  expect(status.orgb).toBe('off');
  // The connection broke before the news came that it stands.
  const second = connectOrgb();
  lose();
  await second;
  expect(status.orgb).toBe('err');
});

function later() {
  let answer = (_: Answer) => {};
  const promise = new Promise<Answer>((resolve) => {
    answer = resolve;
  });
  return { promise, answer };
}
