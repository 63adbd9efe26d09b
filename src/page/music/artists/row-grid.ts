/** Songs in as many columns as have room: the first few rows of them, or all when the user wants to see them. */
import { t, tf } from '../../core/text';
import { walkWithKeys } from '../../ui/lists/list-keys';
import { append, html, type Markup, render } from '../../ui/markup/markup';

const ROWS = 4;
/** A single column shows more of them. */
const LEAST = 8;
/** More of them would hold the page up; the others follow one lot after the other. */
const AT_ONCE = 80;

export const fittingCount = (columns: number, count: number) =>
  Math.min(count, Math.max(columns * ROWS, LEAST));

export interface RowGrid {
  /** Shows other songs; `onDrawn` hears of each change of what stands there. */
  show(rows: readonly Markup[]): void;
  /** Shows all of them, or the first few again. */
  toggle(): void;
}

export const gridSection = (id: string, title: string): Markup =>
  html`<section id="${id}" hidden>
    <div class="section-head"><h2>${title}</h2><button type="button" class="btn quiet small push" data-click="all ${id}"></button></div>
    <div class="fy-rows"></div>
  </section>`;

export function createRowGrid(section: HTMLElement, onDrawn: (grid: HTMLElement) => void): RowGrid {
  const grid = section.querySelector('.fy-rows') as HTMLElement;
  const link = section.querySelector('[data-click^="all"]') as HTMLElement;
  let rows: readonly Markup[] = [];
  let isWhole = false;
  let goingOn: ReturnType<typeof setTimeout> | undefined;

  const columns = () => getComputedStyle(grid).gridTemplateColumns.split(' ').length;

  function fitRows(): void {
    clearTimeout(goingOn);
    const across = columns();
    const count = isWhole ? rows.length : fittingCount(across, rows.length);
    link.hidden = rows.length <= across * ROWS;
    link.textContent = isWhole ? t('Weniger anzeigen') : tf('Alle {0} anzeigen', rows.length);
    const drawn = grid.childElementCount;
    for (const row of [...grid.children].slice(count)) row.remove();
    if (count <= drawn) return;
    append(grid, html`${rows.slice(drawn, Math.min(count, drawn + AT_ONCE))}`);
    onDrawn(grid);
    if (drawn + AT_ONCE < count) goingOn = setTimeout(fitRows);
  }

  const reach = (index: number) => grid.children[index] as HTMLElement | undefined;
  const indexOf = (element: Element | null) =>
    [...grid.children].findIndex((row) => element && row.contains(element));
  walkWithKeys(grid, { reach, indexOf, show: fitRows }, () => grid.childElementCount, columns);
  new ResizeObserver(fitRows).observe(grid);

  return {
    show(others) {
      rows = others;
      isWhole = false;
      section.hidden = rows.length === 0;
      render(grid, html``);
      fitRows();
    },
    toggle() {
      isWhole = !isWhole;
      fitRows();
    },
  };
}
