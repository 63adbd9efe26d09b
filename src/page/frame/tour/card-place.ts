/** Where the tour's card stands: beside the part that it explains, without covering it as far as there is room. */
import { clamp } from '../../../shared/clamp';

interface Size {
  width: number;
  height: number;
}
type Rect = Pick<DOMRect, 'left' | 'right' | 'top' | 'bottom' | 'width'>;

const GAP = 16;

export function placeCard(card: Size, room: Size, part?: Rect): { left: number; top: number } {
  if (!part) {
    return {
      left: Math.max(GAP, (room.width - card.width) / 2),
      top: Math.max(GAP, (room.height - card.height) / 2),
    };
  }
  const { left, top } = besides(card, room, part);
  // In a window that is too small for the card, its end counts.
  return {
    left: clamp(left, GAP, room.width - card.width - GAP),
    top: clamp(top, GAP, room.height - card.height - GAP),
  };
}

/** To its right, else below it, else to its left, else above it. */
function besides(card: Size, room: Size, part: Rect): { left: number; top: number } {
  const right = part.right + GAP;
  if (right + card.width < room.width) return { left: right, top: part.top };
  const below = part.bottom + GAP;
  if (below + card.height < room.height) return { left: part.left, top: below };
  const left = part.left - GAP - card.width;
  if (left > 0) return { left, top: part.top };
  return { left: (room.width - card.width) / 2, top: part.top - GAP - card.height };
}
