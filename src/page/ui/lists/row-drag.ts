/**
 * Drags a row of a list of any length by its handle: the others make room, and the list scrolls while the pointer is
 * near its upper or lower edge. Escape puts the row back.
 */
import './row-drag.css';
import { openLayer } from '../overlays/layers';

/** Pixels from the edge at which the list begins to scroll, and how far it goes at most in a frame. */
const EDGE = 72;
const FASTEST = 22;

export interface SortableRows {
  container: HTMLElement;
  scroller: HTMLElement;
  /** The places at which a row can be dropped. */
  first: number;
  last: number;
  /** The pixels between the container's top and a place, as they are before the drag. */
  topOf(index: number): number;
  rowAt(index: number): HTMLElement | undefined;
}

/** `drop` also gets what lets go of the rows; until it is called they stay where the drag has put them. */
export function startRowDrag(
  { container, scroller, first, last, topOf, rowAt }: SortableRows,
  press: PointerEvent,
  from: number,
  drop: (to: number, letGo: () => void) => void,
): void {
  const dragged = rowAt(from);
  if (!dragged) return;
  press.preventDefault();
  // A list keeps what has the keyboard in the document, however far it scrolls.
  dragged.focus({ preventScroll: true });
  const { top, bottom } = scroller.getBoundingClientRect();
  const scrolledAtPress = scroller.scrollTop;
  /** The container's visible part begins here while it isn't scrolled any further. */
  const visibleFrom = topOf(from) + top - dragged.getBoundingClientRect().top;
  const moved = new Set<HTMLElement>();
  const ended = new AbortController();
  const { signal } = ended;
  let pointer = press.clientY;
  let target = from;

  function scroll(): void {
    const above = Math.min(1, (top + EDGE - pointer) / EDGE);
    const below = Math.min(1, (pointer - bottom + EDGE) / EDGE);
    if (above > 0) scroller.scrollTop -= above * FASTEST;
    else if (below > 0) scroller.scrollTop += below * FASTEST;
  }
  function move(row: HTMLElement | undefined, distance: number): void {
    if (!row) return;
    row.style.translate = distance ? `0 ${distance}px` : '';
    row.classList.toggle('moved', distance !== 0);
    moved.add(row);
  }
  /** Where a row stands while the dragged one has its target. */
  function placeOf(index: number): number {
    if (index > from && index <= target) return index - 1;
    return index < from && index >= target ? index + 1 : index;
  }

  function arrange(): void {
    if (pointer !== press.clientY) scroll();
    const scrolled = scroller.scrollTop - scrolledAtPress;
    const distance = pointer - press.clientY + scrolled;
    const draggedTop = topOf(from) + distance;
    while (target < last && draggedTop > (topOf(target) + topOf(target + 1)) / 2) target++;
    while (target > first && draggedTop < (topOf(target) + topOf(target - 1)) / 2) target--;

    const visible = visibleFrom + scrolled;
    for (let index = first; index <= last; index++) {
      const rowTop = topOf(index);
      if (rowTop > visible + bottom - top + EDGE) break;
      if (rowTop > visible - EDGE && index !== from) move(rowAt(index), topOf(placeOf(index)) - rowTop);
    }
    move(dragged, distance);
  }
  function keepArranging(): void {
    if (signal.aborted) return;
    arrange();
    requestAnimationFrame(keepArranging);
  }

  function letGo(): void {
    container.classList.remove('sorting');
    dragged?.classList.remove('dragging');
    for (const row of moved) {
      row.style.translate = '';
      row.classList.remove('moved');
    }
  }
  function end(place: number): void {
    if (signal.aborted) return;
    ended.abort();
    leaveLayer();
    if (place === from) letGo();
    else drop(place, letGo);
  }

  const leaveLayer = openLayer(() => end(from));
  container.classList.add('sorting');
  dragged.classList.add('dragging');
  const follow = ({ clientY }: PointerEvent) => {
    pointer = clientY;
  };
  const release = () => {
    arrange();
    end(target);
  };
  document.addEventListener('pointermove', follow, { signal });
  document.addEventListener('pointerup', release, { signal });
  document.addEventListener('pointercancel', () => end(from), { signal });
  keepArranging();
}
