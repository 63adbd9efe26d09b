/** Adds sections to the settings window: an entry in its list, and the page that belongs to it. */
import type { SettingsSection } from '../../facades/frame';
import { byId } from '../../ui/markup/elements';
import { append, html, icon, prepend } from '../../ui/markup/markup';
import { PAGE_ORDER, pageOf } from './settings-pages';
import { entries, entryOf, restoreSection, showSection } from './shown-section';

/** The entry behind which a new one belongs: known sections keep their order, any other one follows `after`. */
function formerOf(key: string, after: string | undefined): HTMLElement | undefined {
  const rank = PAGE_ORDER.indexOf(key);
  if (rank < 0) return after === undefined ? undefined : entryOf(after);
  const earlier = PAGE_ORDER.slice(0, rank);
  return entries().findLast(({ dataset }) => earlier.includes(dataset['key'] ?? ''));
}

/** Returns the section's page; `counts` says whether its entry can show a number. */
export function addSection(section: SettingsSection, after?: string, counts = true): HTMLElement {
  const { key, title, sub, color, onShow } = section;
  const page = pageOf(key);
  if (page.isConnected) return page;

  const list = byId('settingsNav');
  const former = formerOf(key, after);
  append(
    list,
    html`<button type="button" class="st-item" role="tab" tabindex="-1" data-key="${key}">
      <span class="st-ic" style="background:${color}">${typeof section.icon === 'string' ? icon(section.icon) : section.icon}</span>
      <span class="st-tx"><b>${title}</b><small>${sub}</small></span>
      ${counts && html`<span class="st-badge no-i18n" hidden></span>`}
    </button>`,
  );
  const entry = list.lastElementChild as HTMLElement;
  if (former) former.after(entry);
  else if (PAGE_ORDER.includes(key)) list.prepend(entry);
  entry.addEventListener('click', () => {
    showSection(key);
    onShow?.();
  });

  prepend(page, html`<h2 class="st-h">${title}</h2>`);
  byId('settingsPages').append(page);
  if (restoreSection(key)) onShow?.();
  return page;
}

/** Shows a count at a section's entry; 0 takes it away. */
export function setBadge(key: string, count = 0): void {
  const badge = entryOf(key)?.querySelector<HTMLElement>('.st-badge');
  if (!badge) return;
  badge.hidden = count === 0;
  badge.textContent = String(count);
}
