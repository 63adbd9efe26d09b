// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { showJsError } from '../ui/notices/failures';
import { page } from './page';
import { RequestFailed, type RequestOptions, requestBytes, requestQuietly, serverModule } from './request';
import { onRefusedToken, storeToken } from './session';

const server = vi.fn<(path: string, request: RequestInit) => Promise<Response>>();
/** What the server answers: a status with a body, or nothing at all. */
const answers = (status: number, body: string | null = null) =>
  server.mockImplementation(async () => {
    if (status === 0) throw new TypeError('Failed to fetch');
    return new Response(body, { status });
  });

beforeEach(() => {
  vi.stubGlobal('fetch', server);
  localStorage.clear();
  storeToken('abc');
});
afterEach(() => void vi.unstubAllGlobals());

it.each<[options: RequestOptions, method: string, headers: object]>([
  [{}, 'GET', { Authorization: 'Bearer abc' }],
  [{ json: {}, token: null }, 'POST', { 'Content-Type': 'application/json' }],
  [{ method: 'DELETE', token: '' }, 'DELETE', { Authorization: 'Bearer ' }],
  [
    { bytes: new ArrayBuffer(2), headers: { 'X-Admin-Session': 'x' } },
    'POST',
    { Authorization: 'Bearer abc', 'X-Admin-Session': 'x' },
  ],
])('sends %o as it is meant', async (options, method, headers) => {
  answers(200, '{"ok":true}');
  await page.request('/api/x', { keepalive: true, ...options });
  expect(server).toHaveBeenLastCalledWith(
    '/api/x',
    expect.objectContaining({ method, headers, keepalive: true }),
  );
});

it('tells the status beside what the answer says of itself', async () => {
  answers(409, '{"ok":false,"status":"processing","httpStatus":200}');
  expect(await page.request('/api/x')).toEqual({ ok: false, status: 'processing', httpStatus: 409 });
});

it.each([
  [0, null],
  [200, '{"ok":true,"name":"Rive'],
  [200, '[]'],
  [502, '<!doctype html><h1>Bad Gateway</h1>'],
])('shows status %i with the body %s as a lost connection', async (status, body) => {
  answers(status, body);
  const failure = await page.request('/api/x').catch((failure) => failure);
  expect(failure).toBeInstanceOf(RequestFailed);
  expect(failure.status).toBe(status);
  vi.spyOn(console, 'error').mockImplementation(() => {});
  showJsError(`Promise-Fehler: ${failure.message}`);
  expect(document.querySelector('#kavErrToasts')?.textContent).toContain('Server kurz nicht erreichbar');
  expect(document.querySelectorAll('#kavErrToasts .toast')).toHaveLength(1);
});

it('asks once for all who ask the same meanwhile, but anew after a change', async () => {
  const waiting: ((response: Response) => void)[] = [];
  server.mockImplementation(() => new Promise((resolve) => waiting.push(resolve)));
  const answer = (name: string) => waiting.shift()?.(new Response(JSON.stringify({ ok: true, name })));
  const both = [page.request('/api/x'), page.request('/api/x')];
  expect(waiting).toHaveLength(1);
  const change = page.request('/api/y', { json: {} });
  waiting.pop()?.(new Response('{"ok":true}'));
  await change;
  const later = page.request('/api/x');
  answer('old');
  answer('new');
  expect(await Promise.all([...both, later])).toMatchObject([
    { name: 'old' },
    { name: 'old' },
    { name: 'new' },
  ]);
});

it('tells that the stored token is refused, not one that a request brings along', async () => {
  const refused = vi.fn();
  onRefusedToken(refused);
  answers(401, '{"ok":false}');
  await page.request('/api/auth/login', { json: {}, token: null });
  expect(refused).not.toHaveBeenCalled();
  await page.request('/api/x');
  expect(refused).toHaveBeenCalledExactlyOnceWith('abc');
});

it('leaves an abort an abort, which nobody is told', async () => {
  server.mockImplementation((_, { signal }) => Promise.reject(signal?.reason));
  await expect(page.request('/api/x', { signal: AbortSignal.abort() })).rejects.toMatchObject({
    name: 'AbortError',
  });
});

const plain = serverModule('kavoron_chat');
const wordy = serverModule('kavoron_uploads', {
  offline: 'Upload abgebrochen',
  unreadable: (status) => `Unerwartet (${status})`,
  413: 'Die Datei ist zu groß',
});
it.each([
  [plain, 0, null, 'Server nicht erreichbar'],
  [plain, 502, '<h1>', 'Server nicht erreichbar'],
  [plain, 404, 'Not Found', 'Server-Update nötig (kavoron_chat)'],
  [plain, 405, '', 'Server-Update nötig (kavoron_chat)'],
  [plain, 404, '{"ok":false}', 'Server-Update nötig (kavoron_chat)'],
  [plain, 404, '{"ok":false,"error":"Kein solcher Chat"}', 'Kein solcher Chat'],
  [plain, 500, '{"ok":false}', undefined],
  [plain, 404, '{"ok":true}', undefined],
  [wordy, 0, null, 'Upload abgebrochen'],
  [wordy, 500, '', 'Unerwartet (500)'],
  [wordy, 413, '<h1>', 'Die Datei ist zu groß'],
  [wordy, 413, '{"ok":false}', 'Die Datei ist zu groß'],
])('has a module say what is wrong: %o, %i, %s', async (ask, status, body, error) => {
  answers(status, body);
  const reply = await ask('/api/x');
  expect([reply.error, reply.httpStatus]).toEqual([error, status]);
});

it('fetches bytes, and fails when the server refuses them', async () => {
  answers(200, 'picture');
  expect(await (await requestBytes('/api/x')).text()).toBe('picture');
  answers(404, '{"ok":false}');
  await expect(requestBytes('/api/x')).rejects.toMatchObject({ name: 'RequestFailed', status: 404 });
});

it('says nothing of a quiet request that failed, or what the caller says', async () => {
  answers(0);
  expect(await requestQuietly('/api/x')).toEqual({ ok: false, httpStatus: 0, unanswered: true });
  answers(404, 'Not Found');
  expect(await requestQuietly('/api/x')).toEqual({ ok: false, httpStatus: 404 });
  answers(0);
  expect(await requestQuietly('/api/x', {}, 'Netzwerkfehler')).toMatchObject({ error: 'Netzwerkfehler' });
});
