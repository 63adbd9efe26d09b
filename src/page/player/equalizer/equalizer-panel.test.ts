// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import '../../modules';
import { API, page, provide } from '../../core/page';
import { byId } from '../../ui/markup/elements';
import { html, render } from '../../ui/markup/markup';
import { startEqualizerPanel } from './equalizer-panel';
import { responseAt } from './equalizer-panel-curve';
import { toStep } from './equalizer-panel-slider';

const sent: unknown[][] = [];
const toasts: string[] = [];

const press = (text: string) =>
  [...document.querySelectorAll<HTMLElement>('#eqPanel button')]
    .find((button) => button.textContent?.trim() === text)
    ?.click();
const chips = () => [...document.querySelectorAll('.eqx-preset .chip')].map((chip) => chip.textContent);
const marked = () => [...document.querySelectorAll('.chip.on')].map((chip) => chip.textContent);
const key = (slider: number, key: string) =>
  document
    .querySelectorAll('.eqx-track')
    [slider]?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));

function save(name: string): void {
  press('Speichern');
  byId('eqPresetName', HTMLInputElement).value = name;
  document.querySelector<HTMLElement>('#eqSaveRow [data-click="save"]')?.click();
}

beforeEach(() => {
  localStorage.clear();
  sent.length = toasts.length = 0;
  render(document.body, html`<div id="pageModalBackdrop"></div><aside id="eqPanel"></aside>`);
  const note =
    (name: string) =>
    async (...args: unknown[]) => {
      sent.push([name, ...args]);
      return { ok: true };
    };
  provide(API, {
    setEqualizerBand: note('band'),
    setEqualizerPreamp: note('preamp'),
    setEqualizerValues: note('values'),
    setEqualizerEnabled: note('enabled'),
  });
  provide(page, { showToast: (text) => toasts.push(text) });
  startEqualizerPanel();
  press('Flach');
  sent.length = 0;
});

it.each([
  [14.8, 15, 15],
  [-12.4, 12, -12],
  [1.3, 15, 1.5],
  [-0.2, 15, -0],
])('takes %f dB in a range of %i as %f', (level, range, expected) => {
  expect(toStep(level, range)).toBe(expected);
});

it('marks the chosen preset, whatever the language that it shows in', () => {
  const chip = [...document.querySelectorAll<HTMLElement>('.eqx-preset .chip')].at(-1);
  if (chip) chip.textContent = 'Acoustic';
  chip?.click();
  expect(marked()).toEqual(['Acoustic']);
});

it('takes a swipe on a touchpad for as many notches as it is long', () => {
  for (let turn = 0; turn < 30; turn++) {
    const event = new WheelEvent('wheel', { deltaY: -5, cancelable: true });
    document.querySelectorAll('.eqx-track')[1]?.dispatchEvent(event);
  }
  expect(sent.at(-1)).toEqual(['band', 0, 1.5]);
});

it('ignores its sliders while it is off, until a preset switches it on', () => {
  key(1, 'ArrowUp');
  byId('eqSwitch').click();
  key(1, 'ArrowUp');
  press('Vocal-Boost');
  expect(sent).toEqual([
    ['band', 0, 0.5],
    ['enabled', false],
    ['enabled', true],
    ['values', -1, [-2, -1, 0, 2, 4, 4, 3, 1, 0, -1]],
  ]);
  expect([byId('eqSub').textContent, marked()]).toEqual(['Vocal-Boost', ['Vocal-Boost']]);
});

it('keeps own presets, the newer of one name, and says so only when it could store them', () => {
  key(0, 'ArrowUp');
  save('Mein <i>Klang</i>');
  save('Pop');
  key(0, 'ArrowUp');
  save('Mein <i>Klang</i>');
  expect(chips().slice(8)).toEqual(['Pop', 'Mein <i>Klang</i>']);
  expect([marked(), toasts.length]).toEqual([['Mein <i>Klang</i>'], 3]);

  const { localStorage: storage } = window;
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => storage.getItem(key),
    setItem() {
      throw new DOMException('full', 'QuotaExceededError');
    },
  });
  save('Voll');
  expect([chips().includes('Voll'), toasts.at(-1)]).toEqual([
    false,
    'Das Preset konnte nicht gespeichert werden',
  ]);
  vi.unstubAllGlobals();
  document.querySelector<HTMLElement>('[data-click="delete 8"]')?.click();
  expect(chips().slice(7)).toEqual(['Akustisch', 'Mein <i>Klang</i>']);
});

it('draws the gain that the filters have', () => {
  const levels = [2, 0, 0, 0, 0, 0, 6, 0, 0, 0, 0];
  expect(responseAt(1000, levels)).toBeCloseTo(8);
  expect(responseAt(20, levels)).toBeCloseTo(2, 1);
});
