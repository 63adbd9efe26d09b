/** The list of all German texts that dictionaries must hold, by the feature that shows them. */
import { readFileSync, writeFileSync } from 'node:fs';
import { collectTexts } from './collect-texts';

const LIST = 'dev/texts/german-texts.txt';
/** What the central server answers, and the page shows. */
const SERVER_TEXTS = 'dev/server/server-texts.txt';
const HEADING = '# ';

const linesOf = (file: string) => readFileSync(file, 'utf8').split('\n').filter(Boolean);

/** As the list stands now. */
export const listedTexts = () => linesOf(LIST).filter((line) => !line.startsWith(HEADING));

/** As the code has them. */
export function currentTexts(): Map<string, readonly string[]> {
  const groups: Map<string, readonly string[]> = collectTexts();
  const shown = new Set([...groups.values()].flat());
  const sent = linesOf(SERVER_TEXTS).filter((text) => !shown.has(text));
  // The page's own folder of that name has texts too.
  return groups.set('server', [...(groups.get('server') ?? []), ...sent]);
}

export function writeList(groups: ReadonlyMap<string, readonly string[]>): void {
  writeFileSync(
    LIST,
    [...groups].map(([group, texts]) => [HEADING + group, ...texts, ''].join('\n')).join('\n'),
  );
}
