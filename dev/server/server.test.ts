/*
 * Drives a practice server over HTTP and compares its answers for signing in, byte ranges,
 * cross-origin requests, faults and the web player. One server, started on a temporary folder,
 * serves all tests, so accounts, mails and faults outlast the test that made them. Faults are
 * therefore lifted by the returned function or limited with `times`. Tests use `visitor` to call
 * without a signed-in user, and `Client.as` to call as a named one.
 */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { Client } from './client';
import { type PracticeServer, startPracticeServer } from './server';

let server: PracticeServer;
let folder: string;
let visitor: Client;

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'kavoron-server-'));
  await mkdir(join(folder, 'web/page'), { recursive: true });
  // The comment in the head marks where the served page is later expected to have its settings
  // script.
  await writeFile(
    join(folder, 'web/page/index.html'),
    '<head><!-- settings --><title>Kavoron</title></head>',
  );
  // Lies beside the web root, not in it, so that the last test has a real file to reach for.
  await writeFile(join(folder, 'secret.txt'), 'secret');
  server = await startPracticeServer({ webRoot: join(folder, 'web') });
  visitor = new Client(server);
});

afterAll(async () => {
  await server.stop();
  await rm(folder, { recursive: true });
});

/**
 * Encoding keeps a slash or a space in a name within one path segment.
 */
const filePath = (name: string): string => `/api/library/file/${encodeURIComponent(name)}`;

describe('signing in', () => {
  it('refuses wrong passwords, missing tokens and tokens that were signed out', async () => {
    const wrong = await visitor.post('/api/auth/login', { email: 'lena@example.org', password: 'falsch' });
    // `toEqual` also rules out additional fields, such as a token.
    expect(wrong).toEqual({ ok: false, error: expect.any(String) });
    expect((await visitor.request('/api/library')).status).toBe(401);

    // The capital letter is deliberate: the address must match regardless of case.
    const right = await visitor.post('/api/auth/login', { email: 'Lena@example.org', password: 'musik' });
    const library = `/api/library?token=${right.token}`;
    expect(await visitor.get(library)).toMatchObject({ ok: true });
    // The token goes in the query above and in a header here; both must name the same session, or
    // the last check would fail.
    await visitor.request('/api/auth/logout', {
      method: 'POST',
      headers: { Authorization: `Bearer ${right.token}` },
    });
    expect(await visitor.get(library)).toMatchObject({ ok: false });
  });

  it('lets a new account in once its mail is confirmed, and changes a forgotten password', async () => {
    const [email, password] = ['neu@example.org', 'geheim'];
    const signIn = async (with_: string) =>
      (await visitor.post('/api/auth/login', { email, password: with_ })).ok;
    // Reads the newest mail at the time of the call, so it must follow the request that sends the
    // mail.
    const lastMail = () => server.world.mails.at(-1)?.path ?? '';
    expect(await visitor.post('/api/auth/register', { name: 'Neu', email, password: 'kurz' })).toMatchObject({
      ok: false,
    });
    // Uses the address that was just refused with a short password: a failed registration must not
    // occupy it.
    expect(await visitor.post('/api/auth/register', { name: 'Neu', email, password })).toEqual({ ok: true });
    expect(await signIn(password)).toBe(false);
    await visitor.request(lastMail());
    expect(await signIn(password)).toBe(true);

    await visitor.post('/api/auth/forgot-password', { email });
    // The page's form sends URL-encoded fields, and the code comes from the link in the mail.
    const form = new URLSearchParams({ code: lastMail().split('code=')[1] ?? '', password: 'anders' });
    await visitor.request('/api/auth/reset', { method: 'POST', body: form });
    expect([await signIn(password), await signIn('anders')]).toEqual([false, true]);
  });
});

// The last two columns are bounds for `subarray`, whose end is exclusive: bytes 0-9 become 0 to
// 10, and -5 means the last five bytes. Equal bounds demand an empty body with status 416. An
// unknown unit is ignored, so the whole file comes with 200.
it.each([
  ['bytes=0-9', 206, 0, 10],
  ['bytes=100-', 206, 100, undefined],
  ['bytes=-5', 206, -5, undefined],
  ['bytes=99999999999-', 416, 0, 0],
  ['bytes=9-3', 416, 0, 0],
  ['pages=1-2', 200, 0, undefined],
])('answers the range %s of a file with status %i', async (range, status, start, end) => {
  const client = Client.as(server, 'viel');
  const path = filePath((await client.get('/api/library')).files[0].name);
  const whole = Buffer.from(await (await client.request(path)).arrayBuffer());
  const reply = await client.request(path, { headers: { Range: range } });
  expect(reply.status).toBe(status);
  expect(whole.subarray(start, end).equals(Buffer.from(await reply.arrayBuffer()))).toBe(true);
});

// Browsers send the origin "null" for a page opened from a file, and ask beforehand because of the
// authorization header.
it('answers a page from a file address, preflight included', async () => {
  const reply = await visitor.request('/api/library', {
    method: 'OPTIONS',
    headers: { Origin: 'null', 'Access-Control-Request-Headers': 'authorization,range' },
  });
  expect(reply.ok).toBe(true);
  expect(reply.headers.get('Access-Control-Allow-Origin')).toBe('*');
  expect(reply.headers.get('Access-Control-Allow-Headers')).toContain('authorization');
});

describe('faults', () => {
  it('delay, refuse and break off, until they are lifted', async () => {
    const lena = Client.as(server, 'lena');
    const lift = server.fault('GET /api/library', { status: 503, error: 'Pause' });
    const reply = await lena.request('/api/library');
    expect([reply.status, await reply.json()]).toEqual([503, { ok: false, error: 'Pause' }]);
    lift();

    server.fault('GET /api/library', { html: true, times: 1 });
    await expect(lena.get('/api/library')).rejects.toThrow('JSON');

    server.fault('GET /api/library', { cut: true, times: 1 });
    const broken = await lena.request('/api/library');
    // The status arrives before the connection breaks, so the failure shows only on reading the
    // body.
    expect(broken.status).toBe(200);
    await expect(broken.text()).rejects.toThrow();

    server.fault('*', { delay: 80, times: 1 });
    const start = performance.now();
    expect(await lena.get('/api/library')).toMatchObject({ ok: true });
    // The limit is a little below the delay of 80 ms, as timers are not exact.
    expect(performance.now() - start).toBeGreaterThan(75);
    // The misspelt route is intended: a fault for a route that doesn't exist must throw instead of
    // never taking effect.
    expect(() => server.fault('GET /api/libary', {})).toThrow('no route');
  });

  it('can take a module away, which then is as unknown as an address that never was', async () => {
    // A path without a method also covers the addresses below it, such as the file in the list.
    const lift = server.fault('/api/library', { missing: true });
    const answers = await Promise.all(
      ['/api/library', '/api/library/file/a.mp3', '/api/never/was'].map(async (path) => {
        const reply = await Client.as(server, 'lena').request(path);
        return [reply.status, reply.headers.get('Content-Type'), await reply.text()];
      }),
    );
    lift();
    // Each answer becomes one text, since a Set would count equal arrays as different. A single
    // entry is left only if status, type and body agree for all three paths.
    expect(new Set(answers.map(String))).toEqual(new Set(['404,text/plain; charset=utf-8,Not Found']));
    expect(await Client.as(server, 'lena').get('/api/library')).toMatchObject({ ok: true });
  });

  it('reply slowly', async () => {
    const start = performance.now();
    server.fault('GET /api/library', { replyRate: 10_000, times: 1 });
    const reply = await Client.as(server, 'lena').request('/api/library');
    const { length } = await reply.text();
    // 10,000 bytes a second are 10 per millisecond, so 2,000 characters need about 200 ms; 10 ms
    // are allowed for inexact timing.
    expect(performance.now() - start).toBeGreaterThan(length / 10 - 10);
  });

  it('refuse an upload before it has come, or read it slowly', async () => {
    const upload = { method: 'POST', body: new Uint8Array(20_000) };
    const rename = () => Client.as(server, 'lena').request('/api/library/rename', upload);
    const start = performance.now();
    server.fault('POST /api/library/rename', { uploadRate: 100_000, times: 1 });
    await rename();
    // 20,000 bytes at 100,000 a second take 200 ms, less the same allowance.
    expect(performance.now() - start).toBeGreaterThan(190);

    server.fault('POST /api/library/rename', { status: 413, early: true, times: 1 });
    // The body never ends, so only an early answer is one.
    const body = new ReadableStream({ start: (stream) => stream.enqueue(new Uint8Array(10)) });
    // `fetch` demands `duplex: 'half'` for a body that is a stream.
    const endless = { ...upload, body, duplex: 'half' };
    const reply = await fetch(`${server.address}/api/library/rename`, endless);
    expect(reply.status).toBe(413);
    await reply.body?.cancel();
  });

  it('can be set over HTTP', async () => {
    const body = new URLSearchParams({ route: 'GET /api/subservers', status: '500', times: '1' });
    await visitor.request('/practice/faults', { method: 'POST', body });
    expect((await visitor.request('/api/subservers')).status).toBe(500);
    // The fault was good for one request, so the second meets the ordinary refusal of a caller who
    // isn't signed in.
    expect((await visitor.request('/api/subservers')).status).toBe(401);
  });
});

it('serves the web player with its settings, and nothing from outside its folder', async () => {
  const page = await visitor.request('/?link=ABCD-EFGH');
  // `fetch` follows the redirect, so this is the final address; the query must survive it.
  expect(page.url).toBe(`${server.address}/page/index.html?link=ABCD-EFGH`);
  expect(await page.text()).toContain('<head><script src="/settings.js"></script>');
  const window: { KavoronConfig?: { serverAddress: string } } = {};
  const script = await (await visitor.request('/settings.js')).text();
  // Runs the script with its own `window` and `location`, which shows that the server address is
  // taken from the page's origin.
  new Function('window', 'location', script)(window, { origin: 'http://here' });
  expect(window.KavoronConfig?.serverAddress).toBe('http://here');
  // The slashes are encoded because `fetch` would resolve a plain `../` before sending, and the
  // server would never see it.
  for (const path of ['/..%2fsecret.txt', '/page%2f..%2f..%2fsecret.txt', '/page/..%2f..%2fsecret.txt']) {
    expect((await visitor.request(path)).status).toBe(404);
  }
});
