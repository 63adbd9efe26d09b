import * as files from 'node:fs/promises';
import { expect, test, vi } from 'vitest';
import { renameWhenFree } from './rename-file';

vi.mock('node:fs/promises', () => ({ rename: vi.fn() }));

const failure = (code: string) => Object.assign(new Error(code), { code });

test('a file that a virus scanner holds is renamed as soon as that lets go', async () => {
  const rename = vi.mocked(files.rename).mockRejectedValueOnce(failure('EPERM'));
  rename.mockRejectedValueOnce(failure('EBUSY'));
  await renameWhenFree('a.part', 'a');
  expect(rename.mock.calls).toEqual(Array(3).fill(['a.part', 'a']));

  rename.mockRejectedValueOnce(failure('ENOENT'));
  await expect(renameWhenFree('b.part', 'b')).rejects.toThrow('ENOENT');
});
