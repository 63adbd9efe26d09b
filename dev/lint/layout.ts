/**
 * Holds the page's files against the layout that CONTRIBUTING.md describes: a group of folders uses only the groups
 * before it, folders side by side never use each other in a circle, and a file's name says what is inside, so none occurs
 * twice. Nor does the first picture import what starts only after it.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs';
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
/** Which of the folders beside it a folder uses, and where. */
const uses = new Map<string, Map<string, string>>();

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
  const folders = dirname(file).split('/');
  const [, side, group = ''] = folders;
  if (side !== 'page' || group === '' || group === TYPES) return;
  if (!GROUPS.includes(group)) problems.push(`${file}: "${group}" is no group`);
  for (const [, path = ''] of readFileSync(file, 'utf8').matchAll(IMPORT)) {
    const others = dirname(join(dirname(file), path)).split('/');
    const [, otherSide, otherGroup = ''] = others;
    if (otherSide !== 'page' || otherGroup === TYPES) continue;
    if (GROUPS.indexOf(otherGroup) > GROUPS.indexOf(group)) {
      problems.push(`${file}: "${group}" comes before "${otherGroup}" and can't use ${path}`);
    }
    const parting = folders.findIndex((folder, depth) => folder !== others[depth]);
    // Folders and what lies within them may use each other.
    if (otherGroup !== group || parting < 0 || !others[parting]) continue;
    const user = folders.slice(2, parting + 1).join('/');
    const used = others.slice(2, parting + 1).join('/');
    uses.set(user, (uses.get(user) ?? new Map()).set(used, file));
  }
}

/** Whether a folder uses another, be it by way of further ones. */
const reaches = (from: string, to: string, passed = new Set<string>()): boolean =>
  from === to ||
  [...(uses.get(from)?.keys() ?? [])].some(
    (next) => !passed.has(next) && reaches(next, to, passed.add(next)),
  );

for (const [user, places] of uses) {
  for (const [used, file] of places) {
    if (reaches(used, user)) problems.push(`${file}: ${user} and ${used} use each other`);
  }
}

/** Files of features that start later which the first picture may use: they work before their feature does. */
const EARLY =
  'chat-tab on-air-tabs song-requests-tab is-streamer beat-loop cue-list cue-grid sound-alike karaoke-server wallpaper-settings'.split(
    ' ',
  );
const isEarly = (file: string) => EARLY.includes(basename(file, '.ts'));
const VALUES = /^(?:import|export)(?! type)(?:[^;]*?from)?\s*'(\.[^']+)'/gm;

function modulesUsedBy(file: string): string[] {
  const paths = [...readFileSync(file, 'utf8').matchAll(VALUES)].map(([, path = '']) => path);
  return paths.map((path) => `${join(dirname(file), path)}.ts`).filter((used) => existsSync(used));
}

const FIRST = 'src/page/modules.ts';
const firstFolders = modulesUsedBy(FIRST)
  .filter((file) => !isEarly(file))
  .map(dirname);
const laterFolders = modulesUsedBy('src/page/later-modules.ts')
  .map(dirname)
  .filter((folder) => !firstFolders.includes(folder));

/** Grows while it is walked through. */
const firstPicture = new Set([FIRST]);
for (const file of firstPicture) {
  for (const used of modulesUsedBy(file)) {
    const startsLater = !isEarly(used) && laterFolders.some((folder) => used.startsWith(`${folder}/`));
    if (!startsLater) firstPicture.add(used);
    else problems.push(`${file}: ${used} starts later; ask for what it offers by "whenOffered"`);
  }
}

for (const problem of problems) console.error(problem);
if (problems.length > 0) process.exitCode = 1;
