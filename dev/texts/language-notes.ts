/** What a dictionary does on purpose, though it looks like a mistake. */
import { readFileSync } from 'node:fs';

export interface LanguageNotes {
  /** Texts that read the same in the language, so that the dictionary does without them. */
  leftOut: readonly string[];
  /** Translations that are also a German text, which means something else and is translated in another way. */
  alike: readonly string[];
  /** The words chosen for what comes up everywhere, by the German ones; "du" says how the user is addressed. For translators. */
  terms: Readonly<Record<string, string>>;
}

export const notesOf = (code: string): LanguageNotes =>
  JSON.parse(readFileSync(`dev/texts/languages/${code}.json`, 'utf8'));
