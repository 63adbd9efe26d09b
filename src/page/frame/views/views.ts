/**
 * The views of the main area and their tabs in the sidebar: the tab with `data-view="radio"` shows `view-radio`.
 * A view gets the event "shown" each time it is called up; by it, its feature loads what the view holds. When it was
 * showing already, "again" comes before that: the user wants back to where the view begins.
 */
import { page, state } from '../../core/page';
import { onUserChange } from '../../core/session';
import { whenStarted } from '../../core/started';
import { t } from '../../core/text';
import { waitingNote } from '../../ui/lists/waiting';
import { byId } from '../../ui/markup/elements';
import { create, html, type Markup, render } from '../../ui/markup/markup';
import { redrawText } from '../../ui/markup/redraw';
import { addSidebarBox } from '../sidebar/sidebar';

/** The view that shows at the start, and to which the ways back lead. */
export const HOME = 'download';

/** How far down each view was when the user left it. */
const places = new Map<Element, number>();

/** A view is where it was left; calling it up while it shows leads to its top. */
export function openView(name: string): void {
  const view = document.getElementById(`view-${name}`);
  if (!view) return;
  const former = document.querySelector('.view.active');
  if (former) places.set(former, byId('views').scrollTop);
  for (const tab of document.querySelectorAll<HTMLElement>('.tab-btn[data-view]')) {
    const active = tab.dataset['view'] === name;
    tab.classList.toggle('active', active);
    tab.ariaCurrent = active ? 'page' : null;
  }
  for (const other of document.querySelectorAll('.view')) other.classList.toggle('active', other === view);
  document.body.dataset['shownView'] = name;
  byId('views').scrollTop = former === view ? 0 : (places.get(view) ?? 0);
  if (former === view) view.dispatchEvent(new Event('again'));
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

/** The tabs of later modules that stand there without them. */
const earlyTabs = new Map<string, Tab>();

/**
 * Adds the tab of a later module, so that nothing in the sidebar moves when that comes. Until the module's own `addTab`
 * takes it over, its view says that more is on its way.
 */
export function addEarlyTab(...parts: Parameters<typeof addTab>): HTMLElement {
  const added = addTab(...parts);
  render(added.view, waitingNote(undefined, t('Lädt …')));
  earlyTabs.set(parts[0], added);
  return added.tab;
}

function takeOver(name: string): Tab | undefined {
  const early = earlyTabs.get(name);
  if (!early) return undefined;
  earlyTabs.delete(name);
  const { view } = early;
  view.replaceChildren();
  // Whoever has called it up meanwhile sees what the module loads for it.
  whenStarted(() => {
    if (view.classList.contains('active')) view.dispatchEvent(new Event('shown'));
  });
  return early;
}

/** Adds a view and its tab, which stands by its place among the sidebar's tabs and boxes. */
export function addTab(name: string, label: string, icon: Markup, place: number): Tab {
  const early = takeOver(name);
  if (early) return early;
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
      redrawText(badge, count > 99 ? '99+' : String(count));
      if (count === 0) badge.remove();
      else if (!tab.contains(badge)) tab.append(badge);
    },
  };
}

export function startViews(): void {
  document.body.dataset['shownView'] = HOME;
  byId('sidebar').addEventListener('click', ({ target, detail }) => {
    const tab = target instanceof Element && target.closest<HTMLElement>('.tab-btn[data-view]');
    if (!tab) return;
    // The settings leave the sidebar within reach.
    if (state.settingsOpen) page.toggleSettingsPanel();
    openView(tab.dataset['view'] ?? '');
    // Who presses it by a key is taken along: the rest of the sidebar and the player lie between.
    if (detail === 0 && tab === document.activeElement) byId('views').focus({ preventScroll: true });
  });
  onUserChange(() => {
    openView(HOME);
    places.clear();
    // Behind the sign-in screen nothing can be scrolled, and the browser brings the former place back.
    requestAnimationFrame(() => {
      byId('views').scrollTop = 0;
    });
  });
}
