/**
 * `npm run texts` writes down all German texts, brings the dictionaries in the same order, and names what they lack. With
 * `--check` it only tells whether the list is up to date.
 */
import { DICTIONARIES, readDictionary, writeDictionary } from './dictionary-files';
import { notesOf } from './language-notes';
import { currentTexts, listedTexts, writeList } from './text-list';

const groups = currentTexts();
const texts = [...groups.values()].flat();

function check(): void {
  const [listed, current] = [new Set(listedTexts()), new Set(texts)];
  const changes = [
    ...texts.filter((text) => !listed.has(text)).map((text) => `  + ${text}`),
    ...[...listed].filter((text) => !current.has(text)).map((text) => `  - ${text}`),
  ];
  if (changes.length === 0) return;
  console.log(
    `${changes.length} German texts have changed; "npm run texts" says what the dictionaries lack:`,
  );
  console.log(changes.slice(0, 20).join('\n'));
}

function update(): void {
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
    const missing = texts.filter((text) => !former.has(text) && !notesOf(code).leftOut.includes(text));
    if (missing.length > 0) console.log(`${code} lacks ${missing.length}:\n  ${missing.join('\n  ')}`);
  }
}

if (process.argv.includes('--check')) check();
else update();
