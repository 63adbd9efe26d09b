/**
 * The views of the main area and their tabs in the sidebar: the tab with `data-view="radio"` shows `view-radio`.
 * A view gets the event "shown" each time it is called up, also when it was showing already; by it, its feature loads
 * what the view holds. Tabs and views that modules add take part by their markup alone.
 */
import { byId } from '../../ui/markup/elements';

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

export function startViews(): void {
  byId('sidebar').addEventListener('click', ({ target }) => {
    const tab = target instanceof Element && target.closest<HTMLElement>('.tab-btn[data-view]');
    if (tab) openView(tab.dataset['view'] ?? '');
  });
}
