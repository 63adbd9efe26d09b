import { mkdir, mkdtemp, readFile, rm, rmdir } from 'node:fs/promises';
import { get, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished, vi } from 'vitest';
import type { NowPlayingRecord } from '../../shared/records';
import { nowPlayingText } from './now-playing-text';
import { createOverlayFeed } from './overlay-feed';
import { createOverlayServer } from './overlay-server';

const song = (title: string | null, changes: Partial<NowPlayingRecord> = {}): NowPlayingRecord => ({
  title,
  artist: 'Nordlicht',
  art_url: title && `http://server/art/${title}?token=secret`,
  playing: true,
  loading: false,
  live: false,
  position_ms: 0,
  duration_ms: 180_000,
  queue: [],
  queueIndex: 0,
  volume: 80,
  next_title: null,
  next_artist: null,
  bpm: null,
  ...changes,
});

async function serve(readPage = async () => '<p>Overlay</p>') {
  const folder = await mkdtemp(join(tmpdir(), 'kavoron-overlay-'));
  const counts: number[] = [];
  const textFile = join(folder, 'Kavoron/nowplaying.txt');
  const openFeed = () =>
    createOverlayFeed({
      designFile: join(folder, 'overlay-config.json'),
      textFile: () => textFile,
      onCount: (count) => counts.push(count),
    });
  const feed = openFeed();
  const fetchCover = vi.fn(
    async (address: string | URL | Request) =>
      new Response(String(address), { headers: { 'Content-Type': 'image/png' } }),
  );
  const server = createOverlayServer({ feed, readPage, fetch: fetchCover });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const { port } = server.address() as AddressInfo;
  onTestFinished(async () => {
    server.closeAllConnections();
    server.close();
    await rm(folder, { recursive: true, force: true });
  });
  return { feed, openFeed, counts, fetchCover, textFile, port, address: `http://127.0.0.1:${port}` };
}

it('serves nobody who came by a foreign name', async () => {
  const { port } = await serve();
  const statusFor = (host?: string) =>
    new Promise<number | undefined>((resolve, reject) => {
      const headers = host === undefined ? {} : { host };
      const options = { host: '127.0.0.1', port, path: '/overlay', headers, setHost: false };
      get(options, (response: IncomingMessage) => {
        response.resume();
        resolve(response.statusCode);
      }).on('error', reject);
    });
  const own = ['LOCALHOST:5757', '127.0.0.1', '[::1]:5757', undefined];
  const foreign = ['evil.example', 'localhost.evil.example:5757'];
  expect(await Promise.all([...own, ...foreign].map(statusFor))).toEqual([200, 200, 200, 200, 403, 403]);
});

it('falls back to the plain overlay, green on demand, and knows no other addresses', async () => {
  const { address } = await serve(() => Promise.reject(new Error('It is missing')));
  const text = async (path: string) => (await fetch(address + path)).text();
  expect(await text('/overlay')).not.toContain('#00ff00');
  expect(await text('/overlay?bg=green')).toContain('#00ff00');
  expect(await text('/')).toBe('Not found');
});

it('tells every overlay how things stand and what changes, and never the sign-in token', async () => {
  const { feed, counts, address } = await serve();
  feed.send('ev', {
    t: 'sr',
    connected: true,
    open: true,
    cmd: '!sr',
    now_by: null,
    now_title: null,
    next: [],
  });
  const leave = new AbortController();
  const { body } = await fetch(`${address}/api/events`, { signal: leave.signal });
  let heard = '';
  void body
    ?.pipeThrough(new TextDecoderStream())
    .pipeTo(
      new WritableStream({
        write(text) {
          heard += text;
        },
      }),
    )
    .catch(() => {});
  feed.setDesign({ labelText: 'Läuft\n\nevent: ev' });
  feed.setSong(song('Polarnacht'));
  feed.send('a', { f: [1, 2], b: 3, k: 0 });
  await expect.poll(() => heard).toContain('event: a\n');
  const messages = heard.split('\n\n').filter(Boolean);
  expect(messages.map((message) => message.split('\n')[0])).toEqual([
    'retry: 1500',
    'event: cfg',
    'event: np',
    'event: cfg',
    'event: np',
    'event: a',
  ]);
  expect(messages[4]).toContain('"title":"Polarnacht"');
  expect(heard).not.toContain('secret');
  leave.abort();
  await expect.poll(() => counts).toEqual([1, 0]);
});

it("lets nobody keep a cover under another song's address", async () => {
  const { feed, fetchCover, address } = await serve();
  const coverAt = async (path: string | null) => {
    const response = await fetch(address + path);
    return [response.status, response.headers.get('cache-control'), await response.text()];
  };
  expect(await coverAt('/api/art')).toEqual([404, null, '']);
  feed.setSong(song('A'));
  const former = feed.nowPlaying().art_url;
  feed.setSong(song('B'));
  fetchCover.mockRejectedValueOnce(new Error('No connection'));
  expect(await coverAt(former)).toEqual([404, null, '']);
  const ofB = 'http://server/art/B?token=secret';
  expect(await coverAt(former)).toEqual([200, 'no-store', ofB]);
  expect(await coverAt(feed.nowPlaying().art_url)).toEqual([200, 'max-age=3600', ofB]);
  expect(fetchCover).toHaveBeenCalledTimes(2);
});

it.each([
  ['Nordlicht', 'Polarnacht', undefined, 'Nordlicht – Polarnacht'],
  [null, 'Polarnacht', '', 'Polarnacht'],
  [null, 'Auf - und ab', '{title} - {artist}', 'Auf - und ab'],
  ['A$&', '{artist}', '♪ {title} von {artist}', '♪ {artist} von A$&'],
  ['Nordlicht', null, undefined, ''],
  ['Nordlicht', 'Polarnacht', 5, 'Nordlicht – Polarnacht'],
])('writes %s and %s by the template %s', (artist, title, template, text) => {
  expect(nowPlayingText({ artist, title, playing: true }, template)).toBe(text);
});

it('keeps the text file at the current song, and the design over a restart', async () => {
  const { feed, openFeed, textFile, address } = await serve();
  const text = () => readFile(textFile, 'utf8').catch(() => undefined);
  feed.setSong(song('Polarnacht'));
  feed.setDesign({ writeTxt: true, txtWhenPaused: 'Pause' });
  await expect.poll(text).toBe('Nordlicht – Polarnacht');
  feed.setSong(song('Morgenrot'));
  feed.setSong(song('Morgenrot', { playing: false }));
  await expect.poll(text).toBe('Pause');
  // What can't be written is left out, and the next song comes again.
  await rm(textFile);
  await mkdir(textFile);
  feed.setSong(song('Nachtzug'));
  await new Promise((resolve) => setTimeout(resolve, 50));
  await rmdir(textFile);
  feed.setSong(song('Frühzug'));
  await expect.poll(text).toBe('Nordlicht – Frühzug');
  feed.setSong(song('Frühzug', { playing: false }));
  expect(await (await fetch(`${address}/nowplaying.txt`)).text()).toBe('');
  await expect.poll(() => openFeed().design()).toEqual({ writeTxt: true, txtWhenPaused: 'Pause' });
});
