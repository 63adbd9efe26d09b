import { expect, it } from 'vitest';
import { greeting } from './greeting';

it.each([
  ['04:59', 'Lena', 'Hey, Lena'],
  ['05:00', 'Lena Sommer', 'Guten Morgen, Lena'],
  ['11:00', ' Lena ', 'Hallo, Lena'],
  ['17:00', 'Lena', 'Guten Abend, Lena'],
  ['22:00', 'Lena', 'Hey, Lena'],
  ['12:00', '   ', ''],
])('at %s greets "%s" with "%s"', (time, name, text) => {
  expect(greeting(name, new Date(`2026-06-01T${time}`))).toBe(text);
});
