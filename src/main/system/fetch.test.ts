import { expect, it, vi } from 'vitest';
import { netFetch } from './fetch';

let request: AbortSignal | null | undefined;
vi.mock('electron', () => ({
  net: {
    async fetch(_: string, { signal }: RequestInit) {
      request = signal;
      return new Response('Song');
    },
  },
}));

it('ends the request when nobody wants the rest of its answer', async () => {
  const { body } = await netFetch('https://music.example/song');
  expect(request?.aborted).toBe(false);
  await body?.cancel();
  expect(request?.aborted).toBe(true);
});
