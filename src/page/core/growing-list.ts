/**
 * A list of any length that is drawn in chunks, the next one when its end comes near. Drawn rows stay in the document
 * (the browser skips painting those out of view), so keyboard focus, search and selection keep working.
 */
import { append, html, type Markup } from './markup';

const CHUNK = 120;

export interface GrowingList {
  /** Draws anew from the top. */
  show(count: number): void;
  /** Draws on until the row stands in the document, and gives it; undefined when there is no such row. */
  reach(index: number): Element | undefined;
}

export function createGrowingList(container: HTMLElement, rowOf: (index: number) => Markup): GrowingList {
  const end = document.createElement('div');
  end.className = 'growing-list-end';
  const rows = document.createElement('div');
  rows.className = 'growing-list';
  let drawn = 0;
  let total = 0;

  function grow(target: number): void {
    const last = Math.min(total, target);
    if (last <= drawn) return;
    const chunk: Markup[] = [];
    while (drawn < last) chunk.push(rowOf(drawn++));
    append(rows, html`${chunk}`);
    end.hidden = drawn >= total;
  }

  // Reports again only when the end leaves and comes back, so it is watched anew after each chunk.
  const observer = new IntersectionObserver(
    (entries) => {
      if (!entries.some((entry) => entry.isIntersecting)) return;
      grow(drawn + CHUNK);
      observer.unobserve(end);
      if (drawn < total) observer.observe(end);
    },
    { rootMargin: '1200px' },
  );

  return {
    show(count) {
      observer.unobserve(end);
      drawn = 0;
      total = count;
      rows.replaceChildren();
      container.replaceChildren(rows, end);
      grow(CHUNK);
      if (drawn < total) observer.observe(end);
    },
    reach(index) {
      grow(index + 1);
      return rows.children[index];
    },
  };
}
