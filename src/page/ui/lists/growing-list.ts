/**
 * A list of any length, of which only the rows near the visible area stand in the document. The others leave an empty
 * space of their height, so that the scroll bar tells the truth.
 */

import { create, html, type Markup, render } from '../markup/markup';
import { isPressed, whenReleased } from '../markup/press';
import { walkWithKeys } from './list-keys';
import { markCurrent, nameRow } from './row-names';

/** Even, so that stripes go on from part to part. */
const ROWS_IN_PART = 40;
const NEAR = '900px';
/** Parts stand in groups, of which the browser skips those far away: each change of a colour would cost them all. */
const PARTS_IN_GROUP = 25;

export interface GrowingList {
  /**
   * Draws this many rows. One that would look the same stays untouched, and one that the pointer presses until it is let
   * go.
   */
  show(count: number): void;
  /** Draws the row if need be, and gives it; undefined when there is no such row. */
  reach(index: number): HTMLElement | undefined;
  /** The index of the row that holds the element; -1 when none does. */
  indexOf(element: Element | null): number;
}

/** What tells a row from those of other entries: the track whose cover it shows, or else what it says. */
const entryOf = (row: Element) =>
  row.querySelector('[data-cover]')?.getAttribute('data-cover') ?? row.textContent;

/** The row looks like the fresh one and stays itself: giving the keyboard to another has the whole page styled. */
function renew(row: Element, fresh: Element): void {
  for (const { name } of [...row.attributes]) if (!fresh.hasAttribute(name)) row.removeAttribute(name);
  for (const { name, value } of fresh.attributes) {
    if (row.getAttribute(name) !== value) row.setAttribute(name, value);
  }
  row.replaceChildren(...fresh.childNodes);
}

/** Rows that are buttons or boxes to check say so themselves. */
function nameRows(part: HTMLElement): void {
  for (const row of part.querySelectorAll<HTMLElement>(':scope > div.row[data-click]:not([role])')) {
    nameRow(row);
    markCurrent(row, row.classList.contains('playing'));
  }
}

/** What can have the keyboard in a row. */
const stopsIn = (row: HTMLElement | undefined) => (row ? [row, ...row.querySelectorAll('button')] : []);

/** A row is one element that can take the keyboard; `onDrawn` gets the parent of rows that are new in the document. */
export function createGrowingList(
  container: HTMLElement,
  rowOf: (index: number) => Markup,
  onDrawn: (rows: HTMLElement) => void = () => {},
): GrowingList {
  const parts: HTMLElement[] = [];
  const groups: HTMLElement[] = [];
  /** The rows' markup in the parts that are drawn. */
  const drawn = new Map<HTMLElement, readonly Markup[]>();
  let total = 0;

  const rowCount = (number: number) => Math.min(ROWS_IN_PART, total - number * ROWS_IN_PART);

  function draw(part: HTMLElement, number: number): void {
    const first = number * ROWS_IN_PART;
    const rows = Array.from({ length: rowCount(number) }, (_, index) => rowOf(first + index));
    const former = drawn.get(part);
    if (former?.length === rows.length && rows.every(({ text }, index) => text === former[index]?.text))
      return;
    drawn.set(part, rows);
    if (former) keepKeyboard(part, () => update(part, rows, former));
    else {
      render(part, html`${rows}`);
      part.style.height = '';
    }
    nameRows(part);
    onDrawn(part);
  }

  /** Renews the rows that would look different, and replaces those of other entries. */
  function update(part: HTMLElement, rows: Markup[], former: readonly Markup[]): void {
    for (const row of [...part.children].slice(rows.length)) row.remove();
    for (const [index, row] of rows.entries()) {
      const [shown, old] = [part.children[index], former[index]];
      if (row.text === old?.text) continue;
      const fresh = create(row);
      if (!shown) part.append(fresh);
      else if (entryOf(shown) !== entryOf(fresh)) shown.replaceWith(fresh);
      else if (old && isPressed(shown)) {
        rows[index] = old;
        whenReleased(redraw);
      } else renew(shown, fresh);
    }
  }

  /** The same place has the keyboard after a change, be it a row or one of its buttons. */
  function keepKeyboard(part: HTMLElement, change: () => void): void {
    const focused = part.contains(document.activeElement) ? list.indexOf(document.activeElement) : -1;
    const stop = stopsIn(list.reach(focused)).findIndex((each) => each.matches(':focus'));
    change();
    if (focused < 0 || part.contains(document.activeElement)) return;
    const row = list.reach(Math.min(focused, total - 1));
    (stopsIn(row)[stop] ?? row)?.focus({ preventScroll: true });
  }

  function leaveSpace(part: HTMLElement, number: number): void {
    drawn.delete(part);
    part.replaceChildren();
    part.style.height = `calc(var(--row-height, 56px) * ${rowCount(number)})`;
  }

  /** Puts the parts that are new into groups, each of which knows its height while it is skipped. */
  function group(): void {
    const wanted = Math.ceil(parts.length / PARTS_IN_GROUP);
    for (const empty of groups.splice(wanted)) empty.remove();
    while (groups.length < wanted) groups.push(create(html`<div class="row-group"></div>`));
    for (const [number, box] of groups.entries()) {
      const first = number * PARTS_IN_GROUP;
      const rows = Math.min(PARTS_IN_GROUP * ROWS_IN_PART, total - first * ROWS_IN_PART);
      box.style.containIntrinsicHeight = `auto calc(var(--row-height, 56px) * ${rows})`;
      box.append(...parts.slice(first, first + PARTS_IN_GROUP).filter((part) => !part.isConnected));
      if (!box.isConnected) container.append(box);
    }
  }

  const observer = new IntersectionObserver(
    (entries) => {
      for (const { target: part, isIntersecting, boundingClientRect } of entries) {
        // While the list's view is hidden nothing has a height, and everything stays as it is.
        if (!(part instanceof HTMLElement && part.isConnected && boundingClientRect.height > 0)) continue;
        const number = parts.indexOf(part);
        if (!drawn.has(part)) {
          if (isIntersecting) draw(part, number);
        } else if (isIntersecting) {
          container.style.setProperty('--row-height', `${boundingClientRect.height / rowCount(number)}px`);
        } else if (!part.contains(document.activeElement)) leaveSpace(part, number);
      }
    },
    { rootMargin: NEAR, scrollMargin: NEAR },
  );

  const redraw = () => list.show(total);
  const list: GrowingList = {
    show(count) {
      total = count;
      const wanted = Math.ceil(count / ROWS_IN_PART);
      for (const part of parts.splice(wanted)) {
        observer.unobserve(part);
        drawn.delete(part);
        part.remove();
      }
      const added = Array.from({ length: wanted - parts.length }, () => document.createElement('div'));
      parts.push(...added);
      parts.forEach((part, number) => {
        if (number === 0 || drawn.has(part)) draw(part, number);
        else leaveSpace(part, number);
      });
      group();
      for (const part of added) observer.observe(part);
    },
    reach(index) {
      const number = Math.floor(index / ROWS_IN_PART);
      const part = parts[number];
      if (part && !drawn.has(part)) draw(part, number);
      const row = part?.children[index % ROWS_IN_PART];
      return row instanceof HTMLElement ? row : undefined;
    },
    indexOf(element) {
      const number = parts.findIndex((part) => element && part.contains(element));
      const rows = [...(parts[number]?.children ?? [])];
      return number < 0 ? -1 : number * ROWS_IN_PART + rows.findIndex((row) => row.contains(element));
    },
  };
  walkWithKeys(container, list, () => total);
  return list;
}
