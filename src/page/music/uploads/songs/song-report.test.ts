// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { answerWith } from '../../../../../test/page';
import { page, provide } from '../../../core/page';
import type { UploadRecord } from '../../../facades/music';
import { deleteSong } from './song-report';

it('deletes a song once, though a slow server still lists it', async () => {
  const request = vi.fn(answerWith());
  provide(page, { request, showToast() {}, showConfirm: async () => true });
  const song = { id: 'a', title: 'Warteschleife' } as UploadRecord;
  const first = deleteSong(song);
  await vi.waitFor(() => expect(request).toHaveBeenCalled());
  await Promise.all([first, deleteSong(song)]);
  await deleteSong(song);
  expect(request).toHaveBeenCalledTimes(1);
});
