import { mkdtemp, readdir, rm, utimes, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { audioExtension, MediaCache, type Track } from './audio-cache';

let folder: string;
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'kavoron-cache-'));
  onTestFinished(() => rm(folder, { recursive: true, force: true }));
});

const track = (name: string, userId = '7'): Track => ({ userId, name, token: 't' });
const tenBytes = async () => new Response(Buffer.from('0123456789'));

test.each([
  ['Band - Lied.MP3', '.mp3'],
  ['Band - Lied', '.mp3'],
  ['Ordner.x/Lied', '.mp3'],
  ['.flac', '.mp3'],
  ['Band - Nr. 5.ytstream~aB_c-9', '.ytstreamabc9'],
  ['Band - Lied.ytstream~', '.ytstream'],
  ['x.../../e:v|il.m4a/..\\..\\b.w a/v', '.mp3'],
])('the file of "%s" ends in %s', (name, extension) => {
  expect(audioExtension(name)).toBe(extension);
});

test('asks for a track at once share one download; each account has its own file', async () => {
  let asked = 0;
  const cache = new MediaCache({
    folder: join(folder, 'made', 'when-needed'),
    fetchTrack: () => {
      asked++;
      return tenBytes();
    },
  });
  const [first, second] = await Promise.all([
    cache.cacheTrack(track('a.mp3')),
    cache.cacheTrack(track('a.mp3')),
  ]);
  expect(second).toBe(first);
  expect(basename(first)).toMatch(/^[0-9a-f]{40}\.mp3$/);
  await cache.cacheTrack(track('a.mp3'));
  expect(asked).toBe(1);
  await cache.cacheTrack(track('a.mp3', '8'));
  expect(await cache.info()).toEqual({ count: 2, bytes: 20 });
});

test.each<[string, () => Response]>([
  ['a refusal', () => new Response('no', { status: 404 })],
  ['an error page', () => new Response('<h1>502</h1>', { headers: { 'Content-Type': 'text/html' } })],
  ['an empty answer', () => new Response(Buffer.alloc(0))],
  ['a short answer', () => new Response(Buffer.from('0123'), { headers: { 'Content-Length': '10' } })],
  [
    'a broken line',
    () => {
      const pieces = ['0123'];
      return new Response(
        new ReadableStream<Uint8Array>({
          pull(controller) {
            const piece = pieces.pop();
            if (piece) controller.enqueue(new TextEncoder().encode(piece));
            else controller.error(new Error('line broken'));
          },
        }),
      );
    },
  ],
])('%s leaves nothing behind, and the next try works', async (_, broken) => {
  const answers = [broken(), await tenBytes()];
  const cache = new MediaCache({ folder, fetchTrack: async () => answers.shift() ?? Response.error() });
  await expect(cache.cacheTrack(track('a.mp3'))).rejects.toThrow();
  expect(await readdir(folder)).toEqual([]);
  await cache.cacheTrack(track('a.mp3'));
  expect(await cache.info()).toEqual({ count: 1, bytes: 10 });
});

test('keeps within its size: what was not heard for the longest time goes, and what a kill left', async () => {
  const cache = new MediaCache({ folder, fetchTrack: tenBytes, maxBytes: 25 });
  const paths = [await cache.cacheTrack(track('old.mp3')), await cache.cacheTrack(track('older.mp3'))];
  for (const [index, path] of paths.entries()) await utimes(path, 2000 - index, 2000 - index);
  await writeFile(join(folder, 'killed.mp3.part'), '0123');
  expect(await cache.info()).toEqual({ count: 2, bytes: 20 });

  await (await cache.openTrack(track('older.mp3')))?.close();
  const newest = await cache.cacheTrack(track('new.mp3'));
  expect((await readdir(folder)).toSorted()).toEqual(
    [paths[1], newest].map((path = '') => basename(path)).toSorted(),
  );
});

test('fetches in the background only what the page hears by then, and as long as it does', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const asked: string[] = [];
  const ended: string[] = [];
  const cache = new MediaCache({
    folder,
    fetchTrack: ({ name }, end) => {
      asked.push(name);
      return new Promise((_, reject) => {
        end.addEventListener('abort', () => {
          ended.push(name);
          reject(end.reason);
        });
      });
    },
  });
  for (const name of ['skipped', 'heard', 'heard', 'followed']) cache.cacheLater(track(name), 100);
  cache.leave(track('skipped'));
  vi.advanceTimersByTime(100);
  // Each makes sure of the folder first, which may take one of them longer.
  await vi.waitFor(() => expect(asked.toSorted()).toEqual(['followed', 'heard']));
  cache.leave(track('heard'));
  expect(ended).toEqual(['heard']);
});

test('fetches nothing for later while a song loads', async () => {
  const asked: string[] = [];
  const cache = new MediaCache({
    folder,
    fetchTrack: ({ name }) => {
      asked.push(name);
      return tenBytes();
    },
  });
  cache.holdBack(true);
  cache.prefetch([track('next')]);
  const left = cache.cacheTrack(track('left'));
  await new Promise((resolve) => setTimeout(resolve, 50));
  cache.leave(track('left'));
  await expect(left).rejects.toThrow('aborted');
  expect(asked).toEqual([]);
  cache.holdBack(false);
  await expect.poll(() => cache.info()).toMatchObject({ count: 1 });
  expect(asked).toEqual(['next']);
});

test('prefetches the first three names, one after another, after what plays and past a failure', async () => {
  const asked: string[] = [];
  let running = 0;
  const cache = new MediaCache({
    folder,
    async fetchTrack({ name }) {
      asked.push(name);
      expect(++running).toBe(1);
      await new Promise((resolve) => setTimeout(resolve, 5));
      running--;
      return name === 'a' ? new Response('', { status: 500 }) : tenBytes();
    },
  });
  void cache.cacheTrack(track('plays'));
  cache.prefetch(['a', 'b', 'c', 'd', 'e'].map((name) => track(name)));
  cache.prefetch([track('f')]);
  await expect.poll(() => cache.info()).toEqual({ count: 4, bytes: 40 });
  expect(asked).toEqual(['plays', 'a', 'b', 'c', 'f']);
});

test('clearing empties the folder but for a download under way', async () => {
  let finish = () => {};
  const body = new ReadableStream<Uint8Array>({
    start(controller) {
      controller.enqueue(Buffer.from('01234'));
      finish = () => {
        controller.enqueue(Buffer.from('56789'));
        controller.close();
      };
    },
  });
  const cache = new MediaCache({
    folder,
    fetchTrack: async ({ name }) => (name === 'slow' ? new Response(body) : tenBytes()),
  });
  await cache.cacheTrack(track('a'));
  await writeFile(join(folder, 'killed.mp3.part'), '0123');
  const slow = cache.cacheTrack(track('slow'));
  await expect.poll(() => readdir(folder)).toHaveLength(3);
  await cache.clear();
  expect(await cache.info()).toEqual({ count: 0, bytes: 0 });
  finish();
  expect(await readdir(folder)).toEqual([expect.stringMatching(/part$/)]);
  await slow;
  expect(await cache.info()).toEqual({ count: 1, bytes: 10 });
});
