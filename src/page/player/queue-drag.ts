/** Drags a row by its handle: the others make room while it follows the pointer. */

/**
 * `drop` gets the indexes between which the row was moved, and what lets go of the rows; until it is called they stay
 * where the drag has put them.
 */
export function startRowDrag(
  list: HTMLElement,
  press: PointerEvent,
  from: number,
  drop: (from: number, to: number, letGo: () => void) => void,
): void {
  press.preventDefault();
  const drawn = [...list.querySelectorAll<HTMLElement>('.qrow')];
  const first = Number(drawn[0]?.dataset['qi']);
  const last = first + drawn.length - 1;
  const tops = drawn.map(({ offsetTop }) => offsetTop);
  const topAt = (index: number) => tops[index - first] ?? 0;
  const dragged = drawn[from - first];
  if (!dragged) return;
  let target = from;

  const move = (row: HTMLElement | undefined, distance: number) => {
    if (row) row.style.transform = distance ? `translateY(${distance}px)` : '';
  };
  /** Where a row stands while the dragged one has its target. */
  const slotOf = (index: number) => {
    if (index > from && index <= target) return index - 1;
    return index < from && index >= target ? index + 1 : index;
  };
  function follow({ clientY }: PointerEvent): void {
    const distance = clientY - press.clientY;
    move(dragged, distance);
    const top = topAt(from) + distance;
    const former = target;
    while (target < last && top > (topAt(target) + topAt(target + 1)) / 2) target++;
    while (target > first && top < (topAt(target) + topAt(target - 1)) / 2) target--;
    for (let index = Math.min(former, target); index <= Math.max(former, target); index++) {
      if (index !== from) move(drawn[index - first], topAt(slotOf(index)) - topAt(index));
    }
  }
  function letGo(): void {
    list.classList.remove('sorting');
    dragged?.classList.remove('dragging');
    for (const row of drawn) move(row, 0);
  }

  list.classList.add('sorting');
  dragged.classList.add('dragging');
  document.addEventListener('pointermove', follow);
  document.addEventListener(
    'pointerup',
    () => {
      document.removeEventListener('pointermove', follow);
      // The queue may have changed meanwhile.
      const stands = dragged.dataset['qi'] === String(from);
      drop(from, stands ? target : from, letGo);
    },
    { once: true },
  );
}
