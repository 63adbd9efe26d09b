/*
 * Checks where `placeCard` puts a card of 380 by 240 pixels, with one row for each side, for
 * clamping at the window's edge and for no part at all.
 */
import { expect, it } from 'vitest';
import { placeCard } from './card-place';

const card = { width: 380, height: 240 };
const room = { width: 1280, height: 820 };
const part = (left: number, top: number, width: number, height: number) => ({
  left,
  top,
  width,
  right: left + width,
  bottom: top + height,
});

// The tab ends at 18 + 196 = 214, so the card begins 16 further, at 230. In the window that is too
// small, the upper limit 380 - 380 - 16 = -16 wins over the gap.
it.each([
  ['beside a tab', room, part(18, 150, 196, 38), { left: 230, top: 150 }],
  ['below the top bar', room, part(232, 0, 1048, 60), { left: 232, top: 76 }],
  ['left of a panel', room, part(900, 300, 370, 500), { left: 504, top: 300 }],
  ['above a bar at the foot', room, part(232, 760, 1048, 60), { left: 450, top: 504 }],
  ['within the window, beside its last button', room, part(180, 765, 36, 36), { left: 232, top: 564 }],
  ['in the middle, where there is no part', room, undefined, { left: 450, top: 290 }],
  [
    'at the window’s end, where it is too small',
    { width: 380, height: 200 },
    part(0, 0, 380, 60),
    { left: -16, top: -56 },
  ],
])('stands %s', (_, room, part, place) => {
  expect(placeCard(card, room, part)).toEqual(place);
});
