/**
 * Draws what often changes a little, such as hits while somebody types: whatever would look the same stays as it is, so
 * that no picture flickers, and only what is new costs anything.
 */
import { create, type Markup } from '../../ui/markup/markup';

/** A container with others of its kind or elements in it; its name is unique where it stands. */
export interface Part {
  name: string;
  className?: string;
  blocks: readonly Block[];
  /** What those who have the page read out choose from in a list. */
  label?: string;
  /** For a list, which may be long: the place of its first element; each element is told its own as `data-i`. */
  first?: number;
}
/** Markup is of one element. */
export type Block = Markup | Part;

const isPart = (block: Block): block is Part => 'blocks' in block;

/** From what an element was made, whatever was done to it since. */
const madeFrom = new WeakMap<Element, string>();

/** Sets only what differs, since even the same value would have the element's style computed anew. */
function setAttribute(element: Element, name: string, value: string): void {
  if (element.getAttribute(name) !== value) element.setAttribute(name, value);
}

/** Draws at most so many new elements of lists, and says how many more it might have: below zero, some are missing. */
export function drawCalmly(container: Element, { blocks, first }: Part, most: number): number {
  const former = new Map<string, Element[]>();
  for (const child of container.children) {
    const origin = madeFrom.get(child) ?? '';
    const same = former.get(origin);
    if (same) same.push(child);
    else former.set(origin, [child]);
  }
  let left = most;
  const children: Element[] = [];
  for (const [index, block] of blocks.entries()) {
    const origin = isPart(block) ? block.name : block.text;
    let element = former.get(origin)?.shift();
    if (!element) {
      if (first !== undefined && --left < 0) continue;
      element = isPart(block) ? document.createElement('div') : create(block);
      madeFrom.set(element, origin);
    }
    if (isPart(block)) {
      setAttribute(element, 'class', block.className ?? '');
      if (block.label) {
        setAttribute(element, 'role', 'listbox');
        setAttribute(element, 'aria-label', block.label);
      }
      left = drawCalmly(element, block, left);
    } else if (first !== undefined) setAttribute(element, 'data-i', String(first + index));
    children.push(element);
  }

  for (const gone of [...former.values()].flat()) gone.remove();
  let place = container.firstElementChild;
  for (const child of children) {
    if (child === place) place = place.nextElementSibling;
    else container.insertBefore(child, place);
  }
  return left;
}
