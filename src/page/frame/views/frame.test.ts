// @vitest-environment happy-dom
import { beforeAll, beforeEach, expect, it } from 'vitest';
import { startChips } from '../../ui/controls/chips';
import { byId } from '../../ui/markup/elements';
import { html, render } from '../../ui/markup/markup';
import { showPanel, startPanels } from '../../ui/overlays/panels';
import { startViews } from './views';

beforeAll(startChips);
beforeEach(() => {
  localStorage.clear();
  render(
    document.body,
    html`
      <nav id="sidebar">
        <button class="tab-btn active" data-view="download"></button>
        <button class="tab-btn" data-view="radio"><span></span></button>
        <button class="tab-btn" data-view="missing"></button>
      </nav>
      <main id="views"><section class="view active" id="view-download"></section><section class="view" id="view-radio"></section></main>
      <div id="pageModalBackdrop"></div>
      <aside id="queuePanel"></aside>
      <aside id="albumPanel"></aside>`,
  );
});

const active = () =>
  [...document.querySelectorAll<HTMLElement>('.active')].map(
    (element) => element.dataset['view'] ?? element.id,
  );

it('shows the view of the clicked tab and tells it so each time', () => {
  startViews();
  let shown = 0;
  byId('view-radio').addEventListener('shown', () => shown++);
  const click = (selector: string) => document.querySelector<HTMLElement>(selector)?.click();
  click('[data-view="radio"] > span');
  click('[data-view="radio"]');
  click('[data-view="missing"]');
  expect([active(), shown]).toEqual([['radio', 'view-radio'], 2]);
});

it('keeps one chip of a group on, wherever its chips stand', () => {
  render(
    byId('views'),
    html`<p><b class="chip on" data-group="format" data-value="mp3"></b></p>
      <b class="chip" data-group="format" data-value="wav"></b><b class="chip on" data-group="bitrate"></b>`,
  );
  const changed: (string | undefined)[] = [];
  byId('views').addEventListener('change', ({ target }) => {
    if (target instanceof HTMLElement) changed.push(target.dataset['value']);
  });
  document.querySelector<HTMLElement>('[data-value="wav"]')?.click();
  const on = [...document.querySelectorAll<HTMLElement>('.chip.on')].map((chip) => chip.dataset['group']);
  expect([on, changed]).toEqual([['format', 'bitrate'], ['wav']]);
});

it('dims the page until the last panel has closed, and closes all at a click beside them', () => {
  startPanels();
  const backdrop = byId('pageModalBackdrop');
  const open = (id: string) => showPanel(byId(id), true, () => showPanel(byId(id), false));
  open('queuePanel');
  open('albumPanel');
  showPanel(byId('queuePanel'), false);
  expect(backdrop.className).toBe('show');
  open('queuePanel');
  backdrop.click();
  expect([backdrop.className, document.querySelectorAll('.show').length]).toEqual(['', 0]);
});
