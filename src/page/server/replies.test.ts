import { expect, it } from 'vitest';
import { listOf } from './replies';

it('leaves out what lacks something that its row needs, and keeps the others', () => {
  const whole = { id: 1, name: 'Mira', avatar: null };
  const found = [
    { id: 2 },
    null,
    'x',
    { name: 'Emil' },
    whole,
    { id: 3, name: null },
    { id: '4', name: 'Ida' },
  ];
  expect(listOf(found as (typeof whole)[], { id: 'number', name: 'string' })).toEqual([whole]);
  expect(listOf(['a', 5, null, {}] as string[], 'string')).toEqual(['a']);
  expect(listOf('none' as never, 'string')).toEqual([]);
});
