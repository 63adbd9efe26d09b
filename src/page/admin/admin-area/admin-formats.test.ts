// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { bareName, fmtBytes, fmtDate, fmtDur, typedNumber } from './admin-formats';

const utc = (time: string) => fmtDate(Date.parse(time) / 1000);

it.each([
  ['no date', fmtDate(''), '–'],
  ['a text without a zone, which is UTC', fmtDate('2026-03-05 09:07:00'), utc('2026-03-05T09:07:00Z')],
  ['a text with a zone', fmtDate('2026-03-05T09:07:00+02:00'), utc('2026-03-05T07:07:00Z')],
  ['what is no date', fmtDate('bald'), 'bald'],
  ['bytes', fmtBytes(1023), '1023 B'],
  ['kilobytes', fmtBytes(1536), '2 KB'],
  ['gigabytes', fmtBytes(1.5 * 2 ** 30), '1,5 GB'],
  ['no size', fmtBytes(null), '–'],
  ['days', fmtDur(90_061), '1 T 1 Std'],
  ['hours', fmtDur(3700), '1 Std 1 Min'],
  ['a streamed track', bareName('Band - Lied.ytstream~a_b-1'), 'Band - Lied'],
  ['a streamed track that ends like a file', bareName('Mix 12.05.ytstream~a'), 'Mix 12.05'],
  ['a file with a long ending', bareName('Band - Lied.xmltv'), 'Band - Lied.xmltv'],
])('%s', (_, shown, expected) => expect(shown).toBe(expected));

it.each([
  ['250', 250],
  ['2.500', 2500],
  ['2,500', 2500],
  ['1 000', 1000],
  ['12\u202f345\u202f678', 12_345_678],
  ['2.5', 2.5],
  ['2,5', 2.5],
  ['0.500', 0.5],
  [' 0 ', 0],
  ['', Number.NaN],
  ['viel', Number.NaN],
])('reads the typed number "%s" as %d', (text, number) => expect(typedNumber(text)).toBe(number));
