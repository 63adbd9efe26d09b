// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { state } from '../../core/page';
import { html, render } from '../../ui/markup/markup';
import { startWheelVolume } from './wheel-volume';

const turns: number[] = [];
const element = (id: string) => document.getElementById(id) ?? document.body;

beforeEach(() => {
  vi.useFakeTimers();
  turns.length = 0;
  render(
    document.body,
    html`<div id="desktopTopbar"><b id="title"></b><button id="dtbVolBtn"></button></div>
      <main id="list"></main>
      <div id="fsPlayer" class="show-lyrics">
        <b id="cover"></b><p class="fs-lyrics" id="words"></p><div id="queue" style="overflow-y:auto"><b id="row"></b></div>
      </div>`,
  );
  Object.defineProperty(element('queue'), 'scrollHeight', { value: 500 });
  state.currentVolumeLevel = 40;
  element('dtbVolBtn').addEventListener('wheel', ({ deltaY }) => {
    turns.push(deltaY);
    state.currentVolumeLevel -= Math.sign(deltaY) * 5;
  });
  startWheelVolume();
});
afterEach(() => vi.useRealTimers());

it.each([
  ['title', {}, '🔉45 %'],
  ['cover', {}, '🔉45 %'],
  ['dtbVolBtn', {}, '🔉45 %'],
  ['title', { ctrlKey: true }, undefined],
  ['words', {}, undefined],
  ['row', {}, undefined],
  ['list', {}, undefined],
])('over "%s" with %o the wheel shows %s', (id, keys, shown) => {
  const event = new WheelEvent('wheel', { deltaY: -100, bubbles: true, cancelable: true });
  // happy-dom's wheel events know no keys.
  Object.defineProperty(event, 'ctrlKey', { value: 'ctrlKey' in keys });
  element(id).dispatchEvent(event);
  vi.advanceTimersByTime(500);
  const display = document.querySelector('#kavVolHud.show');
  expect([turns, display?.textContent]).toEqual([shown ? [-100] : [], shown]);
  vi.advanceTimersByTime(400);
  expect(document.querySelector('#kavVolHud.show')).toBeNull();
});
