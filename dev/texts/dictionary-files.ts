/**
 * The dictionaries in `lang/`: one statement, one entry a line, in the order of the German texts. People edit them by hand;
 * `npm run texts` puts them in order again.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { builtin } from '../../src/page/language/translator/languages';

const HEAD = 'window.__KAV_I18N_DICT = {';
const FOOT = '};';
const ENTRY = /^("(?:[^"\\]|\\.)*"): ("(?:[^"\\]|\\.)*")(,?)$/;

export type Dictionary = ReadonlyMap<string, string>;

export const DICTIONARIES = Object.keys(builtin).filter((code) => code !== 'de');

const fileOf = (code: string) => `lang/${code}.js`;

/** Fails at anything but entries, each at most once: the program runs the file as it stands. */
export function readDictionary(code: string): Dictionary {
  if (!existsSync(fileOf(code))) return new Map();
  const [head, ...lines] = readFileSync(fileOf(code), 'utf8').trimEnd().split('\n');
  if (head !== HEAD || lines.pop() !== FOOT) throw new Error(`${fileOf(code)} is more than one record`);
  const entries = new Map<string, string>();
  for (const [index, line] of lines.entries()) {
    const [, german, translation, comma] = ENTRY.exec(line) ?? [];
    if (!german || !translation || (comma === '') !== (index === lines.length - 1)) {
      throw new Error(`${fileOf(code)}:${index + 2} is no entry: ${line}`);
    }
    const key = JSON.parse(german);
    if (entries.has(key)) throw new Error(`${fileOf(code)}:${index + 2} comes a second time: ${key}`);
    entries.set(key, JSON.parse(translation));
  }
  return entries;
}

/** The sign that turns a symbol into a picture can't be seen, so it is written out. */
const quote = (text: string) => JSON.stringify(text).replaceAll('\ufe0f', '\\uFE0F');

export function writeDictionary(code: string, entries: Dictionary): void {
  const lines = [...entries].map(([german, translation]) => `${quote(german)}: ${quote(translation)}`);
  writeFileSync(fileOf(code), `${HEAD}\n${lines.join(',\n')}\n${FOOT}\n`);
}
