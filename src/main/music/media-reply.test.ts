import { mkdtemp, rm, truncate } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { MediaCache } from './audio-cache';
import { answerMedia, type MediaReplyOptions, readMediaAddress } from './media-reply';

const content = Buffer.from(Array.from({ length: 1000 }, (_, index) => index % 251));
let served = content;
let cache: MediaCache;
beforeEach(async () => {
  const folder = await mkdtemp(join(tmpdir(), 'kavoron-media-'));
  onTestFinished(() => rm(folder, { recursive: true, force: true }));
  cache = new MediaCache({ folder, fetchTrack: async () => new Response(served) });
  served = content;
});

const address = 'kavoron-media://track/7/Band%20-%20Lied.mp3?token=abc';
const unreachable: MediaReplyOptions['fetchTrack'] = () => Promise.reject(new Error('net::ERR_FAILED'));
const ask = (range?: string, fetchTrack = unreachable) =>
  answerMedia(new Request(address, { headers: range ? { Range: range } : {} }), { cache, fetchTrack });

test.each([
  ['track/7/AC%2FDC%20%25%20x.mp3?token=a%2Bb%3D', { userId: '7', name: 'AC/DC % x.mp3', token: 'a+b=' }],
  ['track//7//a.mp3', { userId: '7', name: 'a.mp3', token: '' }],
  ['track', { userId: '0', name: '', token: '' }],
])('reads the address %s', (rest, track) => {
  expect(readMediaAddress(`kavoron-media://${rest}`)).toEqual(track);
});

test.each<
  [range: string | undefined, status: number, contentRange: string | null, first: number, end: number]
>([
  [undefined, 200, null, 0, 1000],
  ['bytes=0-', 206, 'bytes 0-999/1000', 0, 1000],
  ['bytes=10-19', 206, 'bytes 10-19/1000', 10, 20],
  ['bytes=990-5000', 206, 'bytes 990-999/1000', 990, 1000],
  ['bytes=-200', 206, 'bytes 800-999/1000', 800, 1000],
  ['bytes=-5000', 206, 'bytes 0-999/1000', 0, 1000],
  ['bytes=5-6, 8-9', 206, 'bytes 5-6/1000', 5, 7],
  ['bytes=1000-', 416, 'bytes */1000', 0, 0],
  ['bytes=-0', 416, 'bytes */1000', 0, 0],
  ['bytes=-', 200, null, 0, 1000],
  ['items=1-2', 200, null, 0, 1000],
])('serves the cached file for the range %s', async (range, status, contentRange, first, end) => {
  await cache.cacheTrack(readMediaAddress(address));
  const reply = await ask(range);
  expect(reply.status).toBe(status);
  expect(reply.headers.get('Content-Range')).toBe(contentRange);
  expect(Buffer.from(await reply.arrayBuffer())).toEqual(content.subarray(first, end));
  if (status !== 416) expect(reply.headers.get('Content-Length')).toBe(String(end - first));
  expect(reply.headers.get('Access-Control-Allow-Origin')).toBe('*');
});

test('a large file passes in pieces, in order', async () => {
  const large = Buffer.alloc(3_000_000, content);
  served = large;
  await cache.cacheTrack(readMediaAddress(address));
  const reply = await ask('bytes=7-');
  expect(Buffer.from(await reply.arrayBuffer()).equals(large.subarray(7))).toBe(true);
});

test('a file that nobody reads on takes no memory', async () => {
  await truncate(await cache.cacheTrack(readMediaAddress(address)), 2 ** 30);
  const before = process.memoryUsage().arrayBuffers;
  const reader = (await ask()).body?.getReader();
  await reader?.read();
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(process.memoryUsage().arrayBuffers - before).toBeLessThan(8 * 2 ** 20);
  await reader?.cancel();
});

test('a new track comes from the server as it sends it, and from the disk once it was cached', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const asked: unknown[] = [];
  let send = (_: string) => {};
  const reply = await ask('bytes=3-', async (track, range) => {
    asked.push(track.token, range);
    const body = new ReadableStream<Uint8Array>({
      start: (controller) => {
        send = (text) => controller.enqueue(Buffer.from(text));
      },
    });
    return new Response(body, { status: 206, headers: { 'Content-Range': 'bytes 3-9/10' } });
  });
  expect(asked).toEqual(['abc', 'bytes=3-']);
  expect([reply.status, reply.headers.get('Content-Range')]).toEqual([206, 'bytes 3-9/10']);
  send('345');
  expect((await reply.body?.getReader().read())?.value).toEqual(Buffer.from('345'));

  vi.advanceTimersByTime(2499);
  expect((await ask()).status).toBe(502);
  vi.advanceTimersByTime(1);
  await vi.waitFor(async () => expect((await ask()).status).toBe(200));
});

test.each([1, 4, 5, 100])('a FLAC file comes without its cover, however it is cut: %i', async (cut) => {
  const file = (cover: number) =>
    Buffer.from([...Buffer.from('fLaC'), 0, 0, 0, 2, 6, 6, cover, 0, 0, 3, 6, 6, 6, 132, 0, 0, 1, 6, 6, 6]);
  const sent = file(6);
  const body = new ReadableStream({
    start(controller) {
      controller.enqueue(sent.subarray(0, 4));
      for (let at = 4; at < sent.length; at += cut) controller.enqueue(sent.subarray(at, at + cut));
      controller.close();
    },
  });
  const request = new Request(address.replace('.mp3', '.flac'), { headers: { Range: 'bytes=0-' } });
  const reply = await answerMedia(request, { cache, fetchTrack: async () => new Response(body) });
  expect(Buffer.from(await reply.arrayBuffer())).toEqual(file(1));
});

test('an analysis gets the file that the cache fetches', async () => {
  const request = new Request(`${address}&cached=1`, { headers: { Range: 'bytes=0-9' } });
  const reply = await answerMedia(request, { cache, fetchTrack: unreachable });
  expect(Buffer.from(await reply.arrayBuffer())).toEqual(content.subarray(0, 10));
});

test('says why there is no sound when the server is gone', async () => {
  const reply = await ask();
  expect([reply.status, await reply.text()]).toEqual([502, 'Fehler: net::ERR_FAILED']);
});

test.each([
  ['an error page', 503],
  ['the whole song', 200],
])('%s in the place of the rest of a song is a network error, and ends', async (_, status) => {
  const cancel = vi.fn();
  const reply = await ask('bytes=3-', async () => new Response(new ReadableStream({ cancel }), { status }));
  expect(reply.type).toBe('error');
  expect(cancel).toHaveBeenCalled();
});
