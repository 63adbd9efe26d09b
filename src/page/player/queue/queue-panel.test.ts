// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { API, page, provide, state } from '../../core/page';
import { topBarActions } from '../../frame/top-bar/top-bar';
import { byId } from '../../ui/markup/elements';
import { html, render } from '../../ui/markup/markup';
import { startQueuePanel } from './queue-panel';

const updateQueue = vi.fn(async () => ({ ok: true }));

beforeEach(() => {
  render(document.body, html`<aside id="queuePanel"></aside><div id="pageModalBackdrop"></div>`);
  provide(API, { updateQueue });
  updateQueue.mockClear();
  Object.assign(state, { baseQueue: [], currentQueue: [], currentIndex: -1 });
  startQueuePanel();
});

function show(queue: readonly string[], index: number): void {
  Object.assign(state, { currentQueue: [...queue], currentIndex: index });
  page.renderQueuePanel();
}
const rows = () => [...document.querySelectorAll<HTMLElement>('.qrow')];
const row = (index: number) => rows().find(({ dataset }) => dataset['qi'] === String(index));
const press = (index: number, key: string, altKey = false) =>
  row(index)?.dispatchEvent(new KeyboardEvent('keydown', { key, altKey, bubbles: true, cancelable: true }));

it('says that the queue is empty, and leaves its place to the page', () => {
  expect([byId('queueList').textContent, document.body.className]).toEqual([
    'Keine Warteschlange',
    'queue-collapsed',
  ]);
  show(['A.mp3'], 0);
  expect([rows().length, document.body.className]).toEqual([1, '']);
});

it.each([
  [1000, 500, 497, 560, '+ 439 …'],
  [1000, 1, 0, 61, '+ 938 …'],
  [20, 19, 16, 19, undefined],
])('of %i tracks with number %i playing draws those around it', (count, index, first, last, marker) => {
  show(
    Array.from({ length: count }, (_, number) => `${number}.mp3`),
    index,
  );
  const drawn = rows().map(({ dataset }) => Number(dataset['qi']));
  expect([drawn[0], drawn.at(-1), drawn.length]).toEqual([first, last, last - first + 1]);
  expect(document.getElementById('qMore')?.textContent).toBe(marker);
  expect(row(index)?.querySelector('.qrow-btn')).toBeNull();
});

it.each([
  ['the current one down', 2, 'ArrowDown', 'ABDCE', 3],
  ['one from above it to its place', 1, 'ArrowDown', 'ACBDE', 1],
  ['one from below it to its place', 3, 'ArrowUp', 'ABDCE', 3],
  ['one after it', 3, 'ArrowDown', 'ABCED', 2],
])('moves %s, and the same track stays current', (_, index, key, order, current) => {
  show([...'ABCDE'], 2);
  press(index, key, true);
  expect([state.currentQueue.join(''), state.currentIndex]).toEqual([order, current]);
  expect(updateQueue).toHaveBeenCalledExactlyOnceWith([...order], current);
  expect(document.querySelector('.qrow.current b')?.textContent).toBe('C');
});

it.each([
  [1, 'ACDE', 1],
  [2, 'ABCDE', 2],
  [3, 'ABCE', 2],
])('removes entry %i unless it plays', (index, order, current) => {
  show([...'ABCDE'], 2);
  press(index, 'Delete');
  expect([state.currentQueue.join(''), state.currentIndex]).toEqual([order, current]);
});

it('keeps the row of a track that moves, also of one that stands there twice', () => {
  show(['A', 'B', 'A', 'C'], 0);
  const before = rows();
  show(['B', 'A', 'A', 'C'], 0);
  expect(rows().map((element) => before.indexOf(element))).toEqual([1, 0, 2, 3]);
});

it('keeps the keyboard in the list when an entry is taken away by its button', () => {
  show([...'ABCDE'], 0);
  const button = (index: number) => row(index)?.querySelector<HTMLElement>('.qrow-btn');
  button(2)?.focus();
  button(2)?.click();
  expect([state.currentQueue.join(''), document.activeElement === button(2)]).toEqual(['ABDE', true]);
});

it('gives the keyboard to the button that brings it back when it is closed', () => {
  document.body.append(topBarActions);
  show([...'AB'], 0);
  byId('queuePanel').querySelector<HTMLElement>('[data-click="close"]')?.click();
  expect([document.body.className, document.activeElement?.id]).toEqual(['queue-collapsed', 'dtbQueueBtn']);
});
