/**
 * Turns one German text into the language in force. What the dictionary doesn't hold stays German; besides whole texts it
 * holds such with placeholders ("Schritt {0} von {1}"), which stand for whatever is shown in their place.
 */

/** German texts with their translations. It may come from a server, so only its own texts count. */
export type TranslationDictionary = Readonly<Record<string, string>>;

interface Pattern {
  matcher: RegExp;
  /** The longest text between the placeholders. What doesn't hold it can't match, which is quickly said. */
  fragment: string;
  /** The placeholders' numbers as they come. */
  order: readonly string[];
  translation: string;
}

const LETTER = /[A-Za-zÄÖÜäöüß]/;
const PLACEHOLDER = /\{(\d+)\}/;
const PLACEHOLDERS = /\{(\d+)\}/g;
/** Symbols in front of a text, and marks behind it, for which no entry of their own is needed. */
const SYMBOLS =
  /^(?:[\s\p{Extended_Pictographic}\u2713\u2714\u2726\u2715\u2716\u21c4\u25c0\u25b6\uff0b\u2795•·→←↑↓…\u22ef.,;\-–—]|\ufe0f|\u200d)+/u;
const MARKS = /[\s…:.!?→←\u25b6\u25c0\-–—]+$/;
const MOST_RESULTS = 20_000;

const fillPlaceholders = (text: string, values: readonly unknown[]): string =>
  text.replace(PLACEHOLDERS, (placeholder, index) =>
    Number(index) < values.length ? String(values[Number(index)]) : placeholder,
  );

interface Translation {
  t(german: string): string;
  /** Fills the placeholders in after the translation. */
  tf(german: string, values: readonly unknown[]): string;
}

export const untranslated: Translation = { t: (text) => text, tf: fillPlaceholders };

function patternOf(german: string, translation: string): (Pattern & { length: number }) | undefined {
  // Splitting leaves text, number, text, number, text …
  const pieces = german.split(PLACEHOLDER);
  const texts = pieces.filter((_, index) => index % 2 === 0);
  const fragment = texts.reduce((longest, text) => (text.length > longest.length ? text : longest));
  if (pieces.length === 1 || fragment.trim().length < 2) return undefined;
  return {
    matcher: new RegExp(
      `^${texts.map((text) => text.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')).join('([^]+?)')}$`,
    ),
    fragment,
    order: pieces.filter((_, index) => index % 2 === 1),
    translation,
    length: texts.join('').length,
  };
}

/** What is more exact comes first. */
const patternsOf = (dictionary: TranslationDictionary): readonly Pattern[] =>
  Object.entries(dictionary)
    .map(([german, translation]) => patternOf(german, translation))
    .filter((pattern) => pattern !== undefined)
    .sort((one, other) => other.length - one.length);

/** `find` answers nothing as long as there is no dictionary. */
export function createTranslation(find: () => TranslationDictionary | undefined): Translation {
  let dictionary: TranslationDictionary | undefined;
  let patterns: readonly Pattern[] | undefined;
  const results = new Map<string, string>();

  function lookUp(german: string, entries: TranslationDictionary): string | undefined {
    if (Object.hasOwn(entries, german)) return entries[german];
    patterns ??= patternsOf(entries);
    for (const { matcher, fragment, order, translation } of patterns) {
      const found = german.includes(fragment) && matcher.exec(german);
      if (!found) continue;
      const values = new Map(order.map((number, index) => [number, found[index + 1] ?? '']));
      return translation.replace(PLACEHOLDERS, (placeholder, number) => values.get(number) ?? placeholder);
    }
    return undefined;
  }

  function translate(text: string, entries: TranslationDictionary): string {
    const core = text.trim().replace(/\s+/g, ' ');
    if (!LETTER.test(core)) return text;
    const before = text.slice(0, text.length - text.trimStart().length);
    const after = text.slice(text.trimEnd().length);

    const symbols = SYMBOLS.exec(core)?.[0] ?? '';
    const rest = core.slice(symbols.length);
    const marks = MARKS.exec(rest)?.[0] ?? '';
    const middle = rest.slice(0, rest.length - marks.length);
    // As it stands; without symbols and marks; with one of them, whose place the translation then takes.
    const tries = [['', core, '']];
    if (middle && (symbols || marks)) tries.push([symbols, middle, marks]);
    if (middle && marks) tries.push([symbols, middle + marks.trim(), '']);
    if (middle && symbols) tries.push([symbols, rest, '']);
    for (const [lead = '', german = '', trail = ''] of tries) {
      const found = lookUp(german, entries);
      if (found !== undefined) return before + lead + found + trail + after;
    }
    return text;
  }

  const remember = (text: string, result: string): string => {
    if (results.size > MOST_RESULTS) results.clear();
    results.set(text, result);
    return result;
  };

  const t = (text: string): string => {
    dictionary ??= find();
    if (!dictionary || !text) return text;
    return results.get(text) ?? remember(text, translate(text, dictionary));
  };

  return {
    t,
    tf(german, values) {
      const filled = fillPlaceholders(t(german), values);
      // The page asks for it once more when it shows it, and "Added: Love Song" must not become "Added: Love titre".
      return dictionary ? remember(filled, filled) : filled;
    },
  };
}
