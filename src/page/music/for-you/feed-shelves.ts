/** Draws the feed at the top of the home view; the songs heard last stand among its shelves. */

import { wait } from '../../../shared/wait';
import { t } from '../../core/text';
import { byId } from '../../ui/markup/elements';
import { artistIcon, refreshIcon } from '../../ui/markup/icons';
import { create, html, type Markup } from '../../ui/markup/markup';
import { redraw } from '../../ui/markup/redraw';
import { shelfArrows, skeletonTiles, watchEnds } from '../home/shelves';
import { picture } from '../search/hits';
import { showFeedItems } from './feed-items';
import type { FeedShelf } from './feed-records';

export const host = create(html`<div id="fyShelves"></div>`);

/** As high as the window, so that nothing of what lies below has to move when the shelves come. */
const skeleton = create(html`<section class="fy-skeleton">
  <div class="section-head"><div class="fy-titles"><span class="label">Einen Moment</span><h2>Wir stellen deine Empfehlungen zusammen …</h2></div></div>
  ${Array.from({ length: 5 }, () => html`<div class="shelf">${skeletonTiles}</div>`)}
</section>`);

interface DrawnShelf {
  section: HTMLElement;
  head: HTMLElement;
  list: HTMLElement;
}
const drawn = new Map<string, DrawnShelf>();

function createShelf(): DrawnShelf {
  const section = create(
    html`<section class="fy-shelf"><div class="section-head"></div><div class="shelf"></div></section>`,
  );
  const [head, list] = section.children as unknown as [HTMLElement, HTMLElement];
  watchEnds(list);
  return { section, head, list };
}

const refreshButton = (): Markup =>
  html`<button type="button" class="btn secondary small fy-refresh" data-click="fy-refresh" title="${t('Neue Empfehlungen berechnen')}">${refreshIcon}<span class="if-room">${t('Neu mischen')}</span></button>`;

function headOf({ title, subtitle, seed, seed_picture }: FeedShelf, isFirst: boolean): Markup {
  const titles = html`<span class="fy-titles no-i18n">${subtitle && html`<span class="label">${t(subtitle)}</span>`}<h2>${seed ? `${title} ›` : t(title)}</h2></span>`;
  return html`${
    seed
      ? html`<button type="button" class="fy-seed" data-fy-artist="${seed}" data-click="fy-seed">
          ${seed_picture && html`<span class="cover round">${picture(seed_picture, artistIcon)}</span>`}${titles}</button>`
      : titles
  }${isFirst && refreshButton()}${shelfArrows}`;
}

const recent = () => byId('homeRecentSection');

/** Puts the songs heard last behind the second shelf, or back to the home view's own ones. */
function placeRecent(second: Element | undefined): void {
  const before = second ?? byId('homeNewReleasesSection');
  if (before.nextElementSibling !== recent()) before.after(recent());
}

/** So many shelves fill a large window; the others follow one by one. */
const AT_ONCE = 3;
const nextTask = () => wait();

let newest: readonly FeedShelf[] = [];

/** Changes only what differs from what is there; a shelf that is moved would forget how far it was scrolled. */
export async function showFeed(shelves: readonly FeedShelf[]): Promise<void> {
  newest = shelves;
  skeleton.remove();
  const keys = shelves.map(
    ({ id }, index) => `${id} ${shelves.slice(0, index).filter((other) => other.id === id).length}`,
  );
  for (const [key, { section }] of drawn) {
    if (keys.includes(key)) continue;
    section.remove();
    drawn.delete(key);
  }
  let next = host.firstElementChild;
  const elements = shelves.map((shelf, index) => {
    const key = keys[index] ?? '';
    const element = drawn.get(key) ?? createShelf();
    drawn.set(key, element);
    redraw(element.head, headOf(shelf, index === 0));
    if (next === recent()) next = next.nextElementSibling;
    if (next === element.section) next = next.nextElementSibling;
    else host.insertBefore(element.section, next);
    return { shelf, ...element };
  });
  placeRecent(elements[1]?.section);

  for (const [index, { shelf, list }] of elements.entries()) {
    if (index >= AT_ONCE) await nextTask();
    if (newest !== shelves) return;
    showFeedItems(list, shelf.content);
  }
}

export function clearFeed(): void {
  void showFeed([]);
}

export function showSkeleton(): void {
  clearFeed();
  host.append(skeleton);
}

/** The refresh control turns while the shelves are asked for. */
export const showLoading = (loading: boolean) => host.classList.toggle('loading', loading);
