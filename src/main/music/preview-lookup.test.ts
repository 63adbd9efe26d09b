import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createPreviewLookup } from './preview-lookup';

/** What the public interface answers, by the start of the path; a text is sent as it stands. */
let answers: Record<string, unknown>;
let asked: string[];

function createLookup() {
  return createPreviewLookup('https://previews.test', async (address) => {
    const path = decodeURIComponent(address.replace('https://previews.test', ''));
    asked.push(path);
    const found = Object.entries(answers).find(([start]) => path.startsWith(start))?.[1];
    if (found instanceof Error) throw found;
    return new Response(typeof found === 'string' ? found : JSON.stringify(found ?? {}), {
      status: found === undefined ? 404 : 200,
    });
  });
}

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: 1_800_000_000_000 });
  answers = {};
  asked = [];
});
afterEach(() => vi.useRealTimers());

const song = { id: '', artist: 'Die "Band" [live]', title: 'Lied (Radio Edit) zwei (x)' };
const exact = '/search?limit=3&q=artist:"Die Band" track:"Lied  zwei"';
const loose = '/search?limit=3&q=Die Band Lied  zwei';

it.each([
  ['its id', { ...song, id: '7' }, { '/track/7': { preview: 'a' } }, 'a', ['/track/7']],
  [
    'an exact search where the id has none',
    { ...song, id: '7' },
    { '/track/7': { preview: '' }, [exact]: { data: [{ preview: '' }, null, { preview: 'b' }] } },
    'b',
    ['/track/7', exact],
  ],
  ['a loose search', { ...song, id: 'x7' }, { [loose]: { data: [{ preview: 'c' }] } }, 'c', [exact, loose]],
  ['nothing', song, {}, undefined, [exact, loose]],
  ['a title alone', { title: 'Lied' }, {}, undefined, ['/search?limit=3&q=Lied']],
  ['no question', undefined, {}, undefined, []],
])('finds a preview by %s', async (_, question, given, url, paths) => {
  answers = given;
  const at = Date.now();
  expect(await createLookup()(question)).toEqual(url ? { ok: true, url, at } : { ok: false, at });
  expect(asked).toEqual(paths);
});

it('remembers answers for 8 minutes, unless their address expires before, and never a failure', async () => {
  const lookup = createLookup();
  const count = async (id: string) => {
    asked = [];
    await lookup({ id });
    return asked.length;
  };
  const expiry = Date.now() / 1000 + 120;
  answers = { '/track/1': { preview: 'plain' }, '/track/2': { preview: `x?exp=${expiry}~y` } };
  expect([await count('1'), await count('2'), await count('3')]).toEqual([1, 1, 1]);
  vi.setSystemTime(Date.now() + 59_000);
  expect([await count('1'), await count('2'), await count('3')]).toEqual([0, 0, 0]);
  vi.setSystemTime(Date.now() + 1000);
  expect([await count('1'), await count('2')]).toEqual([0, 1]);
  vi.setSystemTime(Date.now() + 7 * 60_000);
  expect([await count('1'), await count('3')]).toEqual([1, 1]);

  answers = { '/track/4': new Error('offline'), '/track/5': '<html>' };
  expect(await lookup({ id: '4' })).toEqual({ ok: false, error: 'offline' });
  expect(await lookup({ id: '5' })).toMatchObject({ ok: false, error: expect.stringContaining('JSON') });
  expect(await count('4')).toBe(1);
});

it('forgets the oldest of more than 300 answers', async () => {
  const lookup = createLookup();
  for (let id = 0; id <= 300; id++) await lookup({ id: String(id) });
  asked = [];
  await lookup({ id: '1' });
  await lookup({ id: '0' });
  expect(asked).toEqual(['/track/0']);
});
