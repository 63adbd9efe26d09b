import { expect, it } from 'vitest';
import { albumOrder } from './album-order';

it.each([
  ['moved around them', ['d', 'a'], ['d', 'b', 'a']],
  ['taken out', ['a'], ['a', 'b']],
  ['all taken out', [], ['b']],
  ['joined by others', ['a', 'x', 'd'], ['a', 'b', 'x', 'd']],
])('keeps songs that were not offered in their places when the others are %s', (_, chosen, order) => {
  expect(albumOrder(chosen, ['a', 'b', 'd'], ['a', 'd', 'x'])).toEqual(order);
});
