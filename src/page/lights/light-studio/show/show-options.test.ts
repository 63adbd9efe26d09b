// @vitest-environment happy-dom
import { beforeEach, expect, it } from 'vitest';
import { page, provide } from '../../../core/page';
import type { LightShow } from '../../../facades/lights';
import { handleActions } from '../../../ui/markup/actions';
import { render } from '../../../ui/markup/markup';
import { AUTOMATIC, FINE, optionActions, rowsOf } from './show-options';

const cfg = { strobe: false, fogGap: 45, fogLen: 2.5, delay: 0, cover: 1, change: 32 };
handleActions(document.body, optionActions);

beforeEach(() => {
  window.KavoronLicht = { cfg, SCENES: {}, genre: () => '', save() {} } as unknown as LightShow;
  render(document.body, rowsOf([...AUTOMATIC, ...FINE]));
});

const control = (id: string) => document.getElementById(id) as HTMLInputElement;
function choose(id: string, value: string, event = 'change'): void {
  control(id).value = value;
  control(id).dispatchEvent(new Event(event, { bubbles: true }));
}

it.each([
  ['liFogG', '5', 'fogGap', 10],
  ['liFogG', '', 'fogGap', 45],
  ['liFogG', '900', 'fogGap', 600],
  ['liFogL', '0', 'fogLen', 2.5],
  ['liChange', '0', 'change', 0],
])('takes %s from "%s" as %s %d', (id, typed, field, taken) => {
  choose(id, typed);
  expect(cfg).toMatchObject({ [field]: taken });
  expect(control(id).value).toBe(String(taken));
});

it('tells the values of sliders in their own units', () => {
  choose('liDelay', '120', 'input');
  choose('liCover', '250', 'input');
  expect([control('liDelayO').textContent, control('liCoverO').textContent]).toEqual(['+120', '250%']);
  expect(cfg).toMatchObject({ delay: 120, cover: 2.5 });
});

it('lets lamps flash only when the user has confirmed it', async () => {
  const tick = async (answer: boolean) => {
    provide(page, { showConfirm: async () => answer });
    control('liStrobe').click();
    await new Promise((answered) => setTimeout(answered));
    return [control('liStrobe').checked, cfg.strobe];
  };
  expect([await tick(false), await tick(true)]).toEqual([
    [false, false],
    [true, true],
  ]);
});
