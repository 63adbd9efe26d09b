/** Names the German texts that dictionaries lack, and answers whether there are any. */
import { DICTIONARIES, readDictionary } from './dictionary-files';
import { notesOf } from './language-notes';

export function tellLacking(texts: readonly string[]): boolean {
  const lacking = new Map<string, string[]>();
  for (const code of DICTIONARIES) {
    const dictionary = readDictionary(code);
    const { leftOut } = notesOf(code);
    for (const text of texts) {
      // Texts left out on purpose don't count. A dictionary without a file is empty, so it lacks
      // all others.
      if (!dictionary.has(text) && !leftOut.includes(text)) {
        // Gathers the codes by text, so one that two dictionaries lack is printed once, with both
        // codes behind it.
        lacking.set(text, [...(lacking.get(text) ?? []), code]);
      }
    }
  }
  if (lacking.size === 0) return false;
  console.log(`${lacking.size} German texts lack a translation:`);
  for (const [text, codes] of lacking) console.log(`  ${text}  (${codes.join(' ')})`);
  return true;
}
