// @vitest-environment happy-dom
import { beforeAll, expect, it } from 'vitest';
import { openEmptyPage } from '../../../../test/page';
import '../../modules';
import { startSettingsWindow } from '../../frame/settings/settings-window';
import { byId } from '../../ui/markup/elements';
import { parseSetup } from './light-settings';
import { startLightSettings } from './light-settings-page';
import { rig } from './show-rig';

const ch = [{ t: 'dim' }];
const FIXTURES = [
  { id: 'a', name: '<b>Decke</b>', addr: 1, ch, mount: 'ceil', pos: { x: 0.6, y: 0, z: 2.6 } },
  { id: 'b', addr: 2, ch, mount: 'floor', pos: { x: 2.9, y: 2, z: 3.4 } },
  { id: 'c', addr: 3, ch, k: 'mh', mount: 'floor', pos: { x: 0, y: 0, z: 2 } },
];

const control = (action: string) => {
  const found = byId('lightBox').querySelector<HTMLInputElement>(`[data-change="${action}"]`);
  if (!found) throw new Error(`There is no ${action}`);
  return found;
};

function choose(action: string, value: string): void {
  const field = control(action);
  field.value = value;
  field.dispatchEvent(new Event('change', { bubbles: true }));
}

const places = () =>
  rig.settings.fixtures.map(({ pos }) => Object.values(pos).map((at) => Number(at.toFixed(2))));

beforeAll(() => {
  openEmptyPage();
  startSettingsWindow();
  startLightSettings();
  rig.settings = parseSetup(JSON.stringify({ fixtures: FIXTURES }), { on: true });
  window.KavoronSettings?.open('licht');
});

it('fits the fixtures into the room that the user sets, and places them by words', () => {
  expect(byId('lightBox').textContent).toContain('<b>Decke</b>');
  const chosen = (action: string) => control(action).querySelector('[selected]')?.textContent;
  expect(['across 0', 'across 1', 'standing 2'].map(chosen)).toEqual(['Mitte', 'Ganz rechts', 'Auf Stativ']);
  choose('size h', '3,5');
  expect(places().map(([, , z]) => z)).toEqual([3.3, 3.2, 2]);
  choose('size w', 'breit');
  choose('size w', '1');
  expect([rig.settings.room, places()[1]]).toEqual([{ w: 2, d: 5, h: 3.5 }, [1, 2, 3.2]]);

  byId('lightBox').querySelector<HTMLElement>('[data-click="room 3"]')?.click();
  expect(rig.settings.room).toEqual({ w: 20, d: 15, h: 6 });
  expect(rig.settings.fixtures[2]?.sizeT).toBeGreaterThan(0);
  choose('size d', '5');
  choose('depth 1', '1');
  choose('across 1', '-0.2');
  choose('standing 1', 'table');
  choose('turn 1', '180');
  expect([places()[1], rig.settings.fixtures[1]?.rot]).toEqual([[-4, 1.9, 1], 180]);
});
