/**
 * `npm run texts` writes down all German texts that dictionaries must hold, by the feature that shows them; with
 * `--check` it only names those that are missing from that list, or no longer belong there.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { collectTexts } from './collect-texts';

const LIST = 'dev/texts/german-texts.txt';
/** What the central server answers, and the page shows. */
const SERVER_TEXTS = 'dev/server/server-texts.txt';

const linesOf = (file: string) => readFileSync(file, 'utf8').split('\n').filter(Boolean);

const groups = collectTexts();
const shown = new Set([...groups.values()].flat());
groups.set(
  'server',
  linesOf(SERVER_TEXTS).filter((text) => !shown.has(text)),
);

if (process.argv.includes('--check')) {
  const listed = new Set(linesOf(LIST).filter((line) => !line.startsWith('# ')));
  const current = new Set([...groups.values()].flat());
  const missing = [...current].filter((text) => !listed.has(text));
  const gone = [...listed].filter((text) => !current.has(text));
  if (missing.length + gone.length > 0) {
    console.log(`Texts changed: ${missing.length} new, ${gone.length} gone (npm run texts).`);
    for (const text of missing.slice(0, 10)) console.log(`  + ${text}`);
    for (const text of gone.slice(0, 10)) console.log(`  - ${text}`);
  }
} else {
  const parts = [...groups].map(([group, texts]) => [`# ${group}`, ...texts, ''].join('\n'));
  writeFileSync(LIST, parts.join('\n'));
  console.log(`${[...groups.values()].flat().length} texts in ${LIST}`);
}
