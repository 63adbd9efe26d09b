// @vitest-environment happy-dom
import { beforeEach, expect, it } from 'vitest';
import { page, provide } from '../../../core/page';
import { handleActions } from '../../../ui/markup/actions';
import { render } from '../../../ui/markup/markup';
import { rig } from '../../light-show/show-rig';
import { AUTOMATIC, FINE, optionActions, rowsOf } from './show-options';

const { settings } = rig;
handleActions(document.body, optionActions);

beforeEach(() => {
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
  expect(settings).toMatchObject({ [field]: taken });
  expect(control(id).value).toBe(String(taken));
});

it('tells the values of sliders in their own units', () => {
  choose('liDelay', '120', 'input');
  choose('liCover', '250', 'input');
  expect([control('liDelayO').textContent, control('liCoverO').textContent]).toEqual(['+120', '250%']);
  expect(settings).toMatchObject({ delay: 120, cover: 2.5 });
});

it('lets lamps flash only when the user has confirmed it', async () => {
  const tick = async (answer: boolean) => {
    provide(page, { showConfirm: async () => answer });
    control('liStrobe').click();
    await new Promise((answered) => setTimeout(answered));
    return [control('liStrobe').checked, settings.strobe];
  };
  expect([await tick(false), await tick(true)]).toEqual([
    [false, false],
    [true, true],
  ]);
});
