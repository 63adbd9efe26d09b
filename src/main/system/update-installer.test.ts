import { chmod, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { startInstaller } from './update-installer';

test.skipIf(process.platform === 'win32')(
  'starts the installer silently, or says that it can not',
  async () => {
    const folder = await mkdtemp(join(tmpdir(), 'kavoron-installer-'));
    onTestFinished(() => rm(folder, { recursive: true, force: true }));
    const file = join(folder, 'setup.exe');
    await writeFile(file, `#!/bin/sh\necho "$@" > ${folder}/started`);
    await expect(startInstaller(file)).rejects.toThrow('EACCES');

    await chmod(file, 0o755);
    await startInstaller(file);
    await expect
      .poll(() => readFile(join(folder, 'started'), 'utf8').catch(() => ''))
      .toBe('/S --updated --force-run\n');
  },
);
