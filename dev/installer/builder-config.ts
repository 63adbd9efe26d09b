/** What the installer holds, and how it installs. */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';

const project = join(import.meta.dirname, '../..');

/** All that the program needs at run time: its packages are built into these files. */
export const PROGRAM_FILES = ['out/**/*', 'package.json'];

const { version: electronVersion } = JSON.parse(
  readFileSync(join(project, 'node_modules/electron/package.json'), 'utf8'),
);

/** `publisher` is the name in the code signature, by which the program knows its own updates. */
export const builderConfig = (publisher: string) => ({
  appId: 'com.kavoron.desktop',
  productName: 'Kavoron',
  electronVersion,
  directories: { output: 'dist', buildResources: 'dev/installer' },
  files: PROGRAM_FILES,
  // There is nothing to install beside the program's own files.
  npmRebuild: false,
  electronLanguages: ['de', 'en-US', 'tr', 'pl', 'ru', 'uk', 'ar', 'es', 'fr', 'it', 'nl', 'pt-BR'],
  protocols: [{ name: 'Kavoron', schemes: ['kavoron'] }],
  publish: null,
  win: {
    target: [{ target: 'nsis', arch: ['x64'] }],
    icon: 'assets/img/icon.png',
    signtoolOptions: { publisherName: [publisher] },
  },
  // The program starts its updates with "/S --updated --force-run"; these installers know all three.
  nsis: {
    oneClick: true,
    perMachine: false,
    include: 'dev/installer/link-protocol.nsh',
  },
});
