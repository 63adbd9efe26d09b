/**
 * Holds the page's files against the layout that CONTRIBUTING.md describes: a group of folders uses only the groups
 * before it, two folders of a group never use each other, and a file's name says what is inside, so none occurs twice.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path/posix';

const GROUPS =
  'core ui server frame player music dj people account lights live designs admin language desktop phone'.split(
    ' ',
  );
/** Types alone, of what features offer one another: these go in every direction. */
const TYPES = 'facades';
const IMPORT = /^(?:import|export)(?:[^;]*?from)?\s*'(\.[^']+)'/gm;

const problems: string[] = [];
const places = new Map<string, string>();
/** Which folders a folder of the same group uses, and where. */
const uses = new Map<string, string>();

for (const found of readdirSync('src', { recursive: true, encoding: 'utf8' })) {
  const file = join('src', found.replaceAll('\\', '/'));
  const name = basename(file);
  if (!name.endsWith('.ts') || name.endsWith('.test.ts')) continue;
  const other = places.get(name);
  if (other && name !== 'index.ts' && !file.includes(`/${TYPES}/`)) {
    problems.push(`${file}: ${other} has the same name`);
  }
  places.set(name, file);
  checkImports(file);
}

function checkImports(file: string): void {
  const [, side, group = '', feature] = dirname(file).split('/');
  if (side !== 'page' || group === '' || group === TYPES) return;
  if (!GROUPS.includes(group)) problems.push(`${file}: "${group}" is no group`);
  for (const [, path = ''] of readFileSync(file, 'utf8').matchAll(IMPORT)) {
    const [, otherSide, otherGroup = '', otherFeature] = dirname(join(dirname(file), path)).split('/');
    if (otherSide !== 'page' || otherGroup === TYPES) continue;
    if (GROUPS.indexOf(otherGroup) > GROUPS.indexOf(group)) {
      problems.push(`${file}: "${group}" comes before "${otherGroup}" and can't use ${path}`);
    }
    if (otherGroup !== group || otherFeature === feature) continue;
    uses.set(`${group}/${feature} ${group}/${otherFeature}`, file);
  }
}

for (const [pair, file] of uses) {
  const [user, used] = pair.split(' ');
  const back = uses.get(`${used} ${user}`);
  if (back && file < back) problems.push(`${file} and ${back}: ${user} and ${used} use each other`);
}

for (const problem of problems) console.error(problem);
if (problems.length > 0) process.exitCode = 1;
