import { expect, it } from 'vitest';
import type { Fixture } from '../../../facades/lights';
import { lightsOf } from './lamp-light';

const WHEEL = [
  [0, '#ffffff'],
  [9, '#0000ff'],
];

it.each([
  [
    'its own colours, where the list takes a further one for a filter',
    ['r', 'g', 'b', 'c_'],
    [255, 0, 0, 255],
    [1, 0, 0, 0],
  ],
  [
    'white light behind its filters, which a white one only tints',
    ['c_', 'm_', 'y_', 'w'],
    [255, 0, 0, 0],
    [0, 1, 1, 0],
  ],
  ['white light behind a colour wheel', ['w', 'cw'], [255, 9], [0, 0, 1, 0]],
  ['nothing while that light is off', ['w', 'cw'], [0, 9], [0, 0, 0, 0]],
])('says that a lamp shines with %s', (_, types, values, shine) => {
  const ch = types.map((t) => ({ t, ...(t === 'cw' && { s: WHEEL }) }));
  expect(lightsOf({ ch } as unknown as Fixture, Uint8Array.from(values))).toEqual([shine]);
});
