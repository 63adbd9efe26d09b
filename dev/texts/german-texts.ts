/**
 * `npm run texts` writes down all German texts, brings the dictionaries in the same order, and fails while these lack any.
 * With `--check` it only names what they lack.
 */
import { DICTIONARIES, readDictionary, writeDictionary } from './dictionary-files';
import { tellLacking } from './lacking-texts';
import { currentTexts, writeList } from './text-list';

const groups = currentTexts();
const texts = [...groups.values()].flat();

if (process.argv.includes('--check')) tellLacking(texts);
else {
  writeList(groups);
  console.log(`${texts.length} German texts`);
  for (const code of DICTIONARIES) {
    const former = readDictionary(code);
    if (former.size === 0) continue;
    const entries = texts.flatMap((text) => {
      const translation = former.get(text);
      return translation === undefined ? [] : [[text, translation] as const];
    });
    writeDictionary(code, new Map(entries));
  }
  if (tellLacking(texts)) process.exitCode = 1;
}
