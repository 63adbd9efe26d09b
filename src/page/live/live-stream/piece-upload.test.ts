import { beforeEach, expect, it, vi } from 'vitest';
import { PieceUpload, type UploadReport } from './piece-upload';

/** Answers a piece by its number; null breaks the connection, undefined leaves it waiting. */
let answer: (seq: number) => object | null | undefined;
const sent: number[] = [];
let reports: UploadReport[];
let upload: PieceUpload;

vi.stubGlobal('fetch', (address: string, { signal }: { signal: AbortSignal }) => {
  const seq = Number(new URL(address).searchParams.get('seq'));
  sent.push(seq);
  const reply = answer(seq);
  if (reply) return Promise.resolve({ ok: true, json: async () => reply });
  if (reply === null) return Promise.reject(new TypeError('Failed to fetch'));
  return new Promise((_, reject) => signal.addEventListener('abort', () => reject(signal.reason)));
});

beforeEach(() => {
  vi.useFakeTimers();
  sent.length = 0;
  reports = [];
  const target = { sid: 'a&b', base: 'https://server.example', hdr: {} };
  upload = new PieceUpload(target, (report) => reports.push(report));
});

async function take(...numbers: number[]): Promise<void> {
  for (const seq of numbers) upload.take({ t: 'chunk', seq, blob: new Blob(['12345']), at: Date.now() });
  await vi.advanceTimersByTimeAsync(0);
}
const told = (type: UploadReport['t']) => reports.filter(({ t }) => t === type);

it('sends three pieces at once, and says how long the others wait', async () => {
  answer = () => undefined;
  await take(0, 1, 2, 3);
  expect(sent).toEqual([0, 1, 2]);
  await vi.advanceTimersByTimeAsync(6000);
  await take(4);
  expect(reports.at(-1)).toEqual({ t: 'lag', lag: 6 });
});

it('tries a piece again until it has arrived, and gives it up after the fifth time', async () => {
  let isDown = true;
  answer = (seq) => (isDown || seq === 1 ? null : { ok: true, viewers: 3 });
  await take(0, 1);
  isDown = false;
  await vi.advanceTimersByTimeAsync(7000);
  expect(sent.filter((seq) => seq === 0)).toHaveLength(2);
  expect(sent.filter((seq) => seq === 1)).toHaveLength(5);
  expect(told('ok')).toMatchObject([{ bytes: 5, d: { viewers: 3 } }]);
  expect(told('fail')).toHaveLength(1);
  await take(2);
  expect(told('ok')).toHaveLength(2);
});

it('keeps no piece for longer than a minute while the server is away', async () => {
  answer = () => null;
  for (let seq = 0; seq < 300; seq++) {
    await take(seq);
    await vi.advanceTimersByTimeAsync(1000);
  }
  expect(Math.max(...told('lag').map((report) => ('lag' in report ? report.lag : 0)))).toBeLessThan(62);
});

it('sends nothing more once the server has ended the broadcast', async () => {
  answer = (seq) => (seq === 1 ? { ok: false, ended: true, error: 'Zu spät' } : null);
  await take(0, 1, 2);
  await take(3);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(sent).toEqual([0, 1, 2]);
  expect(told('ended')).toEqual([{ t: 'ended', error: 'Zu spät' }]);
  expect(told('fail')).toEqual([]);
});
