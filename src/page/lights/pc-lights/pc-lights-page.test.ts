// @vitest-environment happy-dom
import { beforeAll, beforeEach, expect, it, test, vi } from 'vitest';
import { openEmptyPage } from '../../../../test/page';
import type { DesktopBridge } from '../../../shared/bridge';
import { startSettingsWindow } from '../../frame/settings/settings-window';
import { byId } from '../../ui/markup/elements';
import { readLightSettings, saveNow as saveShowNow } from '../light-show/light-settings';
import { rig } from '../light-show/show-rig';
import { connectOrgb } from './openrgb-status';
import { startPcLightsPage } from './pc-lights-page';
import { readRgbSettings, saveNow, settings } from './rgb-settings';

function choose(id: string, value: string): void {
  const field = byId(id, HTMLElement) as HTMLInputElement;
  field.value = value;
  field.dispatchEvent(new Event('change', { bubbles: true }));
}

function type(fields: Readonly<Record<string, string>>): void {
  for (const [id, value] of Object.entries(fields)) byId(id, HTMLInputElement).value = value;
  byId(Object.keys(fields)[0] ?? '')
    .closest('form')
    ?.requestSubmit();
}

beforeAll(() => {
  openEmptyPage();
  startSettingsWindow();
  Object.assign(rig.settings, { artColors: true, palette: 'club', sceneColors: true, scene: 'techno' });
  rig.music.track = 'Lied.mp3';
  startPcLightsPage({ sample: (_, out) => out, setEnabled() {} });
  window.KavoronSettings?.open('rgb');
});

beforeEach(() => {
  settings.govee.length = 0;
  settings.wled.length = 0;
});

test.each([
  ['', 6742],
  ['abc', 6742],
  ['0', 6742],
  ['-5', 1],
  ['70000', 65_535],
  ['7000', 7000],
])('takes "%s" as port %i', (typed, port) => {
  choose('rgPort', typed);
  expect(settings.orgb.port).toBe(port);
});

it('adds strips by their address, each once, and removes them', () => {
  type({ rgWlIp: ' 10.0.0.1 ', rgWlN: '' });
  type({ rgWlIp: '10.0.0.1', rgWlN: '9' });
  type({ rgWlIp: '10.0.0', rgWlN: '9' });
  type({ rgWlIp: '10.0.0.a', rgWlN: '9' });
  type({ rgWlIp: '10.0.0.2', rgWlN: '900' });
  expect(settings.wled).toEqual([
    { ip: '10.0.0.1', leds: 60 },
    { ip: '10.0.0.2', leds: 490 },
  ]);
  byId('rgWled').querySelector<HTMLElement>('[data-click="wled-remove 0"]')?.click();
  expect(settings.wled).toHaveLength(1);
  expect(byId('rgWled').textContent).toMatch(/^\s*WLED 10\.0\.0\.2\s+490 LEDs\s*$/);
});

it("finds Govee's lamps, and leaves what is being typed", async () => {
  const found = [
    { ip: '10.0.0.7', sku: '<b>H6199</b>', id: '' },
    { ip: '10.0.0.8', sku: '', id: '' },
    { ip: 'pc.example', sku: '', id: '' },
  ];
  window.DesktopBridge = { rgbGoveeScan: async () => found } as Partial<DesktopBridge> as DesktopBridge;
  type({ rgGvIp: '10.0.0.8' });
  byId('rgWlIp', HTMLInputElement).value = '10.0';
  byId('rgGvScan').click();
  await vi.waitFor(() => expect(byId('rgGvMsg').textContent).toBe('3 gefunden'));
  expect(settings.govee.map(({ ip }) => ip)).toEqual(['10.0.0.8', '10.0.0.7']);
  expect(byId('rgGovee').textContent).toContain('Govee <b>H6199</b>');
  expect(byId('rgWlIp', HTMLInputElement).value).toBe('10.0');
});

it('shows that devices of one name are switched together', async () => {
  const memory = { name: 'RAM', leds: 8 };
  const devices = [
    { idx: 0, ...memory },
    { idx: 1, ...memory },
  ];
  window.DesktopBridge = {
    rgbOrgbConnect: async () => ({ ok: true, devices }),
  } as Partial<DesktopBridge> as DesktopBridge;
  await connectOrgb();
  const boxes = () => [...byId('rgDevices').querySelectorAll('input')];
  boxes()[1]?.click();
  expect(settings.orgb.off).toEqual(['RAM']);
  expect(boxes().map(({ checked }) => checked)).toEqual([false, false]);
  boxes()[0]?.click();
  expect(boxes().map(({ checked }) => checked)).toEqual([true, true]);
});

it("chooses the light show's colours, which are then taken up", () => {
  const shown = () => {
    const choice = byId('rgPal', HTMLSelectElement);
    return [choice.querySelector('button')?.textContent, choice.value];
  };
  expect(shown()).toEqual(['Vom Genre (Techno)', '']);
  choose('rgPal', 'warm');
  expect(shown()).toEqual([undefined, 'warm']);
  expect(rig.settings).toMatchObject({ artColors: false, palette: 'warm', sceneColors: false });
  expect(rig.music.track).toBe('');
  choose('rgPal', 'art');
  expect(rig.settings).toMatchObject({ artColors: true, palette: 'warm' });
  saveShowNow();
  expect(readLightSettings()).toMatchObject({ artColors: true, palette: 'warm', sceneColors: false });
});

it('keeps what was set, and bears what it can not read', () => {
  choose('rgIdle', 'off');
  saveNow();
  expect(readRgbSettings()).toEqual(settings);
  localStorage.setItem(
    'kavoron_rgb_v1',
    '{"on":true,"orgb":{"host":"pc","off":"x"},"govee":{},"wled":[null,{"ip":"10.0.0.1","leds":5}]}',
  );
  expect(readRgbSettings()).toMatchObject({
    on: true,
    fx: 'pulse',
    govee: [],
    wled: [{ ip: '10.0.0.1', leds: 5 }],
    orgb: { on: false, host: 'pc', port: 6742, off: [] },
  });
});
