// @vitest-environment happy-dom
import { beforeAll, expect, it, vi } from 'vitest';
import { openEmptyPage } from '../../../../test/page';
import '../../modules';
import { startSettingsWindow } from '../../frame/settings/settings-window';
import { byId } from '../../ui/markup/elements';
import { parseSetup } from './light-settings';
import { startLightSettings } from './light-settings-page';
import { rig, save } from './show-rig';

const ch = [{ t: 'dim' }];
const FIXTURES = [
  { id: 'a', name: '<b>Decke</b>', addr: 1, ch, mount: 'ceil', pos: { x: 0.6, y: 0, z: 2.6 } },
  { id: 'b', addr: 2, ch, mount: 'floor', pos: { x: 2.9, y: 2, z: 3.4 } },
  { id: 'c', addr: 3, ch, k: 'mh', mount: 'floor', pos: { x: 0, y: 0, z: 2 } },
];

/** A control of the page, or of one fixture's row. */
const control = (action: string, fixture?: string) => {
  const row = fixture ? `[data-fixture="${fixture}"] ` : '';
  const found = byId('lightBox').querySelector<HTMLInputElement>(`${row}[data-change="${action}"]`);
  if (!found) throw new Error(`There is no ${action}`);
  return found;
};

function choose(action: string, value: string, fixture?: string): void {
  const field = control(action, fixture);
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
  const chosen = (action: string, fixture: string) =>
    control(action, fixture).querySelector('[selected]')?.textContent;
  expect([chosen('across', 'a'), chosen('across', 'b'), chosen('standing', 'c')]).toEqual([
    'Mitte',
    'Ganz rechts',
    'Auf Stativ',
  ]);
  choose('size h', '3,5');
  expect(places().map(([, , z]) => z)).toEqual([3.3, 3.2, 2]);
  choose('size w', 'breit');
  choose('size w', '1');
  expect([rig.settings.room, places()[1]]).toEqual([{ w: 2, d: 5, h: 3.5 }, [1, 2, 3.2]]);

  byId('lightBox').querySelector<HTMLElement>('[data-click="room 3"]')?.click();
  expect(rig.settings.room).toEqual({ w: 20, d: 15, h: 6 });
  expect(rig.settings.fixtures[2]?.sizeT).toBeGreaterThan(0);
  choose('size d', '5');
  choose('depth', '1', 'b');
  choose('across', '-0.2', 'b');
  choose('standing', 'table', 'b');
  choose('turn', '180', 'b');
  expect([places()[1], rig.settings.fixtures[1]?.rot]).toEqual([[-4, 1.9, 1], 180]);
});

it('follows what the studio changes behind it, and moves no other lamp than that of the row', async () => {
  const rows = () => [...byId('lightBox').querySelectorAll('.lp-fixture b')].map((name) => name.textContent);
  const [first] = rig.settings.fixtures.splice(0, 1);
  choose('across', '0.4', 'c');
  expect(rig.settings.fixtures.map(({ pos }) => pos.x)).toEqual([-4, 8]);
  await vi.waitFor(() => expect(rows()).toHaveLength(2));

  if (first) rig.settings.fixtures.push(Object.assign(first, { name: 'Neu' }));
  rig.settings.room.w = 10;
  save();
  await vi.waitFor(() => expect(rows().at(-1)).toBe('Neu'));
  const field = control('size w');
  Object.assign(rig.settings.room, { w: 12.5 });
  save();
  await vi.waitFor(() => expect(field.value).toBe('12,5'));
  expect(control('size w')).toBe(field);
});
