import { cp, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { PROGRAM_FILES } from '../dev/installer/builder-config';
import { launch, playFirstSong } from './launch';

it('runs from what the installer holds alone', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'kavoron-packed-'));
  onTestFinished(() => rm(folder, { recursive: true, force: true }));
  for (const pattern of PROGRAM_FILES) {
    const path = pattern.replace('/**/*', '');
    await cp(path, join(folder, path), { recursive: true });
  }
  const { page } = await launch({ folder, as: 'lena' });
  const main = await page('main');
  await playFirstSong(main);
  expect(main.url()).toContain('kavoron-packed-');
});
