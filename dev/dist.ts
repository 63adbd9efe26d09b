/**
 * `npm run dist` builds the Windows installer in `dist/`; with `--dir` only the program's folder. Whose server and updates
 * it uses is built in, from the same variables that override them at run time.
 *
 * It is signed with the certificate in the file `CSC_LINK`, or by Azure's signing service: `AZURE_SIGNING_ENDPOINT`,
 * `AZURE_SIGNING_ACCOUNT` and `AZURE_SIGNING_PROFILE` name the certificate there, and `AZURE_TENANT_ID`, `AZURE_CLIENT_ID`
 * and `AZURE_CLIENT_SECRET` sign in.
 */
import { spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { build } from 'electron-vite';
import { readSettings, settingVariables } from '../src/shared/settings';
import { builderConfig } from './installer/builder-config';
import { tellLacking } from './texts/lacking-texts';
import { currentTexts } from './texts/text-list';

const INSTALLER = 'dev/installer';
const CONFIG = '.cache/installer.json';

/** What an installer for everybody can't do without, and what happens otherwise. */
const NEEDED = {
  KAVORON_SERVER: 'the program speaks to the practice server on the same computer',
  KAVORON_PUBLISHER: 'updates must be signed by "Kavoron"',
  'CSC_LINK or AZURE_SIGNING_ENDPOINT':
    'the installer is not signed: Windows warns of it, and no program updates itself with it',
};

function run(command: string, ...args: string[]): void {
  const { status, error } = spawnSync(command, args, {
    stdio: 'inherit',
    shell: process.platform === 'win32',
  });
  if (error) console.error(error.message);
  if (status !== 0) process.exit(status ?? 1);
}

for (const [variables, effect] of Object.entries(NEEDED)) {
  const isGiven = variables.split(' or ').some((variable) => process.env[variable]);
  if (!isGiven) console.log(`${variables} is missing: ${effect}.`);
}

if (tellLacking([...currentTexts().values()].flat())) process.exit(1);

const settings = settingVariables.flatMap((name) => (process.env[name] ? [[name, process.env[name]]] : []));
process.env['KAVORON_BUILT_IN'] = JSON.stringify(Object.fromEntries(settings));
await build({ logLevel: 'warn' });

if (!existsSync(`${INSTALLER}/node_modules`)) {
  // The build has declared this to be production, where npm leaves such tools out.
  run('npm', 'ci', '--include=dev', '--prefix', INSTALLER, '--loglevel=error');
}
const { updatePublisher } = readSettings(process.env);
mkdirSync(dirname(CONFIG), { recursive: true });
writeFileSync(CONFIG, JSON.stringify(builderConfig(updatePublisher, process.env)));
// Windows starts no program by a path with slashes, which `join` turns round.
const builder = join(INSTALLER, 'node_modules/.bin/electron-builder');
run(builder, '--win', '--config', CONFIG, ...process.argv.slice(2));
