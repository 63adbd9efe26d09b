/**
 * The views of the main area and their tabs in the sidebar: the tab with `data-view="radio"` shows `view-radio`.
 * A view gets the event "shown" each time it is called up, also when it was showing already; by it, its feature loads
 * what the view holds.
 */
import { t } from '../../core/text';
import { byId } from '../../ui/markup/elements';
import { create, html, type Markup } from '../../ui/markup/markup';
import { addSidebarBox } from '../sidebar/sidebar';

/** The view that shows at the start, and to which the ways back lead. */
export const HOME = 'download';

export function openView(name: string): void {
  const view = document.getElementById(`view-${name}`);
  if (!view) return;
  for (const tab of document.querySelectorAll<HTMLElement>('.tab-btn[data-view]')) {
    const active = tab.dataset['view'] === name;
    tab.classList.toggle('active', active);
    tab.ariaCurrent = active ? 'page' : null;
  }
  for (const other of document.querySelectorAll('.view')) other.classList.toggle('active', other === view);
  byId('views').scrollTop = 0;
  view.dispatchEvent(new Event('shown'));
}

/** Adds a view without a tab; a feature draws it, and calls it up by its name. */
export function addView(name: string): HTMLElement {
  const view = create(html`<section class="view ${name === HOME && 'active'}" id="view-${name}"></section>`);
  byId('views').append(view);
  return view;
}

export interface Tab {
  tab: HTMLElement;
  view: HTMLElement;
  /** Shows at the tab how much waits in the view; nothing for 0. */
  setBadge(count: number): void;
}

/** Adds a view and its tab, which stands by its place among the sidebar's tabs and boxes. */
export function addTab(name: string, label: string, icon: Markup, place: number): Tab {
  const tab = create(
    html`<button type="button" class="tab-btn ${name === HOME && 'active'}" data-view="${name}">${icon}<span>${label}</span></button>`,
  );
  // Icons alone need their names as tips; beside their names tips would only be in the way.
  tab.addEventListener('pointerenter', () => {
    tab.title = document.body.dataset['sidebar'] === 'compact' ? t(label) : '';
  });
  addSidebarBox(tab, place);

  const badge = create(html`<b class="badge count push no-i18n"></b>`);
  return {
    tab,
    view: addView(name),
    setBadge(count) {
      badge.textContent = String(count);
      if (count > 0) tab.append(badge);
      else badge.remove();
    },
  };
}

export function startViews(): void {
  byId('sidebar').addEventListener('click', ({ target }) => {
    const tab = target instanceof Element && target.closest<HTMLElement>('.tab-btn[data-view]');
    if (tab) openView(tab.dataset['view'] ?? '');
  });
}
