/**
 * Drags a row of a list of any length by its handle: the others make room, and the list scrolls while the pointer is
 * near its upper or lower edge. Escape puts the row back.
 */
import type { GrowingList } from '../core/growing-list';
import { openLayer } from '../core/layers';

/** Pixels from the edge at which the list begins to scroll, and how far it goes at most in a frame. */
const EDGE = 72;
const FASTEST = 22;

export interface DraggedList {
  list: GrowingList;
  container: HTMLElement;
  scroller: HTMLElement;
  count: number;
}

/** Where a row stands that was dragged by so many rows' heights. */
export function targetOf(from: number, rows: number, count: number): number {
  return Math.max(0, Math.min(count - 1, from + Math.round(rows)));
}

/** By how many places the others make room for a row on its way. */
function shiftOf(index: number, from: number, target: number): number {
  if (index > from && index <= target) return -1;
  return index < from && index >= target ? 1 : 0;
}

export function startRowDrag(
  { list, container, scroller, count }: DraggedList,
  press: PointerEvent,
  from: number,
  onDrop: (target: number) => void,
): void {
  const dragged = list.reach(from);
  if (!dragged) return;
  press.preventDefault();
  // The list keeps what has the keyboard in the document, however far it scrolls.
  dragged.focus({ preventScroll: true });
  const height = dragged.offsetHeight;
  const topAtPress = container.getBoundingClientRect().top;
  const ended = new AbortController();
  const { signal } = ended;
  let pointer = press.clientY;
  let target = from;

  function scroll(top: number, bottom: number): void {
    const above = Math.min(1, (top + EDGE - pointer) / EDGE);
    const below = Math.min(1, (pointer - bottom + EDGE) / EDGE);
    if (above > 0) scroller.scrollTop -= above * FASTEST;
    else if (below > 0) scroller.scrollTop += below * FASTEST;
  }

  function arrange(): void {
    const { top, bottom } = scroller.getBoundingClientRect();
    if (pointer !== press.clientY) scroll(top, bottom);
    const listTop = container.getBoundingClientRect().top;
    const distance = pointer - press.clientY + topAtPress - listTop;
    target = targetOf(from, distance / height, count);

    const first = Math.max(0, Math.floor((top - listTop) / height) - 1);
    const last = Math.min(count - 1, Math.ceil((bottom - listTop) / height) + 1);
    for (let index = first; index <= last; index++) {
      const row = list.reach(index);
      const offset = index === from ? distance : shiftOf(index, from, target) * height;
      if (row) row.style.translate = offset ? `0 ${offset}px` : '';
    }
    dragged?.style.setProperty('translate', `0 ${distance}px`);
  }
  function keepArranging(): void {
    if (signal.aborted) return;
    arrange();
    requestAnimationFrame(keepArranging);
  }

  function end(place: number): void {
    if (signal.aborted) return;
    ended.abort();
    leaveLayer();
    container.classList.remove('sorting');
    dragged?.classList.remove('dragging');
    for (const row of container.querySelectorAll<HTMLElement>('.row')) row.style.translate = '';
    if (place !== from) onDrop(place);
  }

  const leaveLayer = openLayer(() => end(from));
  container.classList.add('sorting');
  dragged.classList.add('dragging');
  const follow = ({ clientY }: PointerEvent) => {
    pointer = clientY;
  };
  const drop = () => {
    arrange();
    end(target);
  };
  document.addEventListener('pointermove', follow, { signal });
  document.addEventListener('pointerup', drop, { signal });
  document.addEventListener('pointercancel', () => end(from), { signal });
  keepArranging();
}
