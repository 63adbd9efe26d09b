// @vitest-environment happy-dom
import { beforeAll, beforeEach, expect, it } from 'vitest';
import { startChips } from '../../ui/controls/chips';
import { byId } from '../../ui/markup/elements';
import { create, html, render } from '../../ui/markup/markup';
import { showPanel, startPanels } from '../../ui/overlays/panels';
import { addSidebarBox, startSidebar } from '../sidebar/sidebar';
import { addTab, HOME, openView, startViews } from './views';

beforeAll(startChips);
beforeEach(() => {
  localStorage.clear();
  render(
    document.body,
    html`
      <nav id="sidebar"></nav>
      <main id="views"></main>
      <div id="pageModalBackdrop"></div>
      <aside id="queuePanel"></aside>
      <aside id="albumPanel"></aside>`,
  );
});

const active = () =>
  [...document.querySelectorAll<HTMLElement>('.active')].map(
    (element) => element.dataset['view'] ?? element.id,
  );

const noIcon = html``;

it('shows the view of the clicked tab and tells it so each time', () => {
  startViews();
  addTab(HOME, 'Startseite', noIcon, 10);
  const { tab, view } = addTab('radio', 'Radio', noIcon, 20);
  expect(active()).toEqual(['download', 'view-download']);
  let shown = 0;
  view.addEventListener('shown', () => shown++);
  tab.querySelector('span')?.click();
  tab.click();
  openView('missing');
  expect([active(), shown]).toEqual([['radio', 'view-radio'], 2]);
});

it('keeps the sidebar in order, whoever adds to it first', () => {
  startSidebar();
  const add = (text: string, place: number) => addSidebarBox(create(html`<p>${text}</p>`), place);
  add('update', 110);
  const { setBadge } = addTab('jam', 'Jam', noIcon, 50);
  add('friends', 60);
  addTab('library', 'Songs', noIcon, 20);
  add('songs below their tab', 21);
  add('more of them', 21);
  add('download', 0);
  setBadge(0);
  setBadge(3);
  const texts = [...byId('sidebar').children].slice(2).map(({ id, textContent }) => id || textContent);
  expect(texts).toEqual([
    'download',
    'Songs',
    'songs below their tab',
    'more of them',
    'Jam3',
    'friends',
    'sidebarFooter',
    'update',
  ]);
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
