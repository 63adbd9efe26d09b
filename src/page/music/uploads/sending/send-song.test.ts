// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { answerWith } from '../../../../../test/page';
import { page, provide } from '../../../core/page';
import { RequestFailed, type RequestOptions } from '../../../core/request';
import { createSongSender } from './send-song';

it('sends nothing again that has arrived after all, but what the user has changed since', async () => {
  const own = [{ id: 'old', title: 'Lied', artist: 'Band' }];
  const sent: [string, RequestOptions['json']][] = [];
  let isListed = true;
  provide(page, {
    request: answerWith((path, { json }) => {
      if (path === '/api/uploads/mine') return { ok: isListed, items: [...own] };
      sent.push([path.split('?')[0] ?? '', json]);
      if (path.startsWith('/api/uploads?')) throw new RequestFailed('The connection broke');
      return { ok: true };
    }),
  });

  const send = createSongSender();
  const file = new File(['…'], 'Lied.mp3');
  const options = { signal: new AbortController().signal, onProgress() {} };
  const fields = { title: 'Lied', artist: 'Band', genre: '', rights: '1', library: '0' } as const;
  const reply = await send(file, { ...fields, description: '' }, options);
  expect(reply).toMatchObject({ ok: false, error: 'Upload abgebrochen – bitte noch einmal versuchen' });

  own.push({ id: 'new', title: 'Lied', artist: 'Band' });
  vi.useFakeTimers();
  isListed = false;
  const unsure = send(file, { ...fields, description: '' }, options);
  await vi.runAllTimersAsync();
  expect(await unsure).toMatchObject({ ok: false, unanswered: true });
  vi.useRealTimers();
  isListed = true;
  const again = await send(file, { ...fields, title: 'Das Lied', description: 'Live' }, options);
  expect(again).toEqual({ ok: true, id: 'new' });
  expect(sent).toEqual([
    ['/api/uploads', undefined],
    ['/api/uploads/new/edit', { title: 'Das Lied', artist: 'Band', genre: '', description: 'Live' }],
  ]);
});
