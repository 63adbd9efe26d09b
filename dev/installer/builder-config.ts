/** What the installer holds, and how it installs. */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { APP_ID } from '../../src/shared/settings';

const project = join(import.meta.dirname, '../..');

/** All that the program needs at run time: its packages are built into these files. */
export const PROGRAM_FILES = ['out/**/*', 'package.json'];

const { version: electronVersion } = JSON.parse(
  readFileSync(join(project, 'node_modules/electron/package.json'), 'utf8'),
);

/** Certificates that are no files stay with Azure's signing service, which the other options know nothing of. */
function signing(publisher: string, environment: NodeJS.ProcessEnv): object {
  const {
    AZURE_SIGNING_ENDPOINT: endpoint,
    AZURE_SIGNING_ACCOUNT: codeSigningAccountName,
    AZURE_SIGNING_PROFILE: certificateProfileName,
  } = environment;
  if (!endpoint) return { signtoolOptions: { publisherName: [publisher] } };
  return {
    azureSignOptions: { publisherName: publisher, endpoint, codeSigningAccountName, certificateProfileName },
  };
}

/** `publisher` is the name in the code signature, by which the program knows its own updates. */
export const builderConfig = (publisher: string, environment: NodeJS.ProcessEnv) => ({
  appId: APP_ID,
  productName: 'Kavoron',
  electronVersion,
  directories: { output: 'dist', buildResources: 'dev/installer' },
  files: PROGRAM_FILES,
  // There is nothing to install beside the program's own files.
  npmRebuild: false,
  // Nobody else's scripts run under the program's signature. The pages are files, and keep what files may do.
  electronFuses: {
    runAsNode: false,
    enableNodeOptionsEnvironmentVariable: false,
    enableNodeCliInspectArguments: false,
    onlyLoadAppFromAsar: true,
    enableEmbeddedAsarIntegrityValidation: true,
    grantFileProtocolExtraPrivileges: true,
  },
  electronLanguages: ['de', 'en-US', 'tr', 'pl', 'ru', 'uk', 'ar', 'es', 'fr', 'it', 'nl', 'pt-BR'],
  protocols: [{ name: 'Kavoron', schemes: ['kavoron'] }],
  publish: null,
  win: {
    target: [{ target: 'nsis', arch: ['x64'] }],
    icon: 'assets/img/icon.png',
    ...signing(publisher, environment),
  },
  // The program starts its updates with "/S --updated --force-run"; these installers know all three.
  nsis: {
    oneClick: true,
    perMachine: false,
    include: 'dev/installer/link-protocol.nsh',
  },
});
