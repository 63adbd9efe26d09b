/*
 * Holds each dictionary against the listed German texts and against rules of form. The list and
 * the dictionaries are read once, while the tests are being set up, and the tests share them. Most
 * of these tests gather the pairs that break a rule and expect none, so a failure shows all of
 * them at once. A dictionary without a file is empty and passes.
 */
import { describe, expect, it } from 'vitest';
import { DICTIONARIES, readDictionary } from './dictionary-files';
import { notesOf } from './language-notes';
import { listedTexts } from './text-list';

/** Turkish puts some of them into another order. */
const REORDERS = ['tr'];
const SYMBOLS = /^(?:[\s\p{Extended_Pictographic}\u2713\u2715\uff0b←→\u25b6\u25c0•·–]|\ufe0f|\u200d)+(?=\S)/u;

const placeholdersOf = (text: string) => text.match(/\{\w+\}|%[sd]/g) ?? [];
const boldOf = (text: string) => text.match(/<\/?\w+>/g) ?? [];
/**
 * Blanks, dashes and dots may differ between the languages; only the other symbols count. "▶ ·
 * Start" gives "▶".
 */
const symbolsOf = (text: string) => (SYMBOLS.exec(text)?.[0] ?? '').replace(/[\s–·•]/g, '');

const texts = listedTexts();
const languages = DICTIONARIES.map((code) => ({ code, dictionary: readDictionary(code) }));

describe.each(languages)('$code', ({ code, dictionary }) => {
  const { alike } = notesOf(code);
  const entries = [...dictionary];
  /** The German texts whose translation isn't as it must be. */
  const faulty = (isRight: (german: string, translation: string) => boolean) =>
    entries
      .filter((entry) => !isRight(...entry))
      .map(([german, translation]) => `${german} → ${translation}`);

  // What it lacks "npm test" names, and the installer waits for.
  it('holds no text that the program doesn’t have', () => {
    const known = new Set(texts);
    expect(entries.filter(([german]) => !known.has(german))).toEqual([]);
  });

  it('says something for each, without blanks around it or such as can’t be seen', () => {
    expect(
      faulty((_, translation) => /\S/.test(translation) && !/[\u00a0\u202f]|\s\s|\s$/.test(translation)),
    ).toEqual([]);
  });

  it('keeps placeholders, bold words and the symbols in front', () => {
    const isSame = (one: string[], other: string[]) => one.join() === other.join();
    // Sorting lets "{1} {0}" stand for "{0} {1}", while a missing or doubled placeholder still
    // shows.
    const inOrder = (list: string[]) => (REORDERS.includes(code) ? list.toSorted() : list);
    expect(
      faulty(
        (german, translation) =>
          isSame(inOrder(placeholdersOf(german)), inOrder(placeholdersOf(translation))) &&
          isSame(boldOf(german), boldOf(translation)) &&
          symbolsOf(german) === symbolsOf(translation),
      ),
    ).toEqual([]);
  });

  it('has no translation that would be translated once more', () => {
    expect(
      faulty((german, translation) => {
        // With A → B and B → C, a second pass would turn B into C, so A is faulty unless the notes
        // list B as alike.
        const again = dictionary.get(translation);
        return (
          again === undefined ||
          again === translation ||
          translation === german ||
          alike.includes(translation)
        );
      }),
    ).toEqual([]);
  });
});

it('reads what there is', () => expect(texts.length).toBeGreaterThan(1000));
