/** Sorts long lists in steps of a few milliseconds, with breaks in which the page does everything else. */
import { wait } from '../../../shared/wait';

const PIECE = 2000;
const STEP = 8;

export async function sortInSteps<Item>(
  items: readonly Item[],
  compare: (a: Item, b: Item) => number,
): Promise<Item[]> {
  let stepEnd = performance.now() + STEP;
  async function rest(): Promise<void> {
    if (performance.now() < stepEnd) return;
    await wait();
    stepEnd = performance.now() + STEP;
  }

  let pieces: Item[][] = [];
  for (let start = 0; start < items.length; start += PIECE) {
    pieces.push(items.slice(start, start + PIECE).sort(compare));
    await rest();
  }
  while (pieces.length > 1) {
    const joined: Item[][] = [];
    for (let index = 0; index < pieces.length; index += 2) {
      // The built-in sort finds the two sorted halves and merges them.
      joined.push(
        pieces
          .slice(index, index + 2)
          .flat()
          .sort(compare),
      );
      await rest();
    }
    pieces = joined;
  }
  return pieces[0] ?? [];
}
