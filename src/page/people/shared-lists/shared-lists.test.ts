// @vitest-environment happy-dom
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { answerWith } from '../../../../test/page';
import { page, provide, state } from '../../core/page';
import { setAuthUser, storeToken } from '../../core/session';
import { loadHomeBlock } from './home-block';
import { closeList, openList } from './open-list';
import type { SharedListChatLine, SharedListTrack } from './shared-list-records';

const track = (id: number, score: number, more: Partial<SharedListTrack> = {}): SharedListTrack => ({
  id,
  track: `${id}.mp3`,
  title: `Song ${id}`,
  artist: '',
  added_by_name: 'Jonas',
  playable: true,
  score,
  up: Math.max(0, score),
  my_vote: 0,
  mine: false,
  added: id,
  ...more,
});
const line = (id: number, text: string): SharedListChatLine => ({ id, name: 'Jonas', text, mine: false });

let tracks: SharedListTrack[];
let lines: SharedListChatLine[];
/** What the page has asked the server to change. */
let sent: object[];
/** Answers wait for these. */
let gates: { path: string; until: Promise<void> }[];

function hold(path: string): () => void {
  let open = () => {};
  gates.push({ path, until: new Promise((resolve) => (open = resolve)) });
  return open;
}

function answer(path: string, json?: unknown): object {
  const id = Number(/\/api\/gp\/(\d+)/.exec(path)?.[1]);
  const list = { name: `Liste ${id}`, is_owner: false, members: [], invited: [] };
  if (path.includes('/chat')) return { ok: true, messages: lines };
  if (!path.endsWith('/vote'))
    return { ok: true, list, tracks: id === 1 ? tracks : [], party: { live: false } };
  const { track_id, v } = json as { track_id: number; v: 1 | 0 | -1 };
  sent.push({ [track_id]: v });
  tracks = tracks
    .map((old) => (old.id === track_id ? { ...old, score: old.score - old.my_vote + v, my_vote: v } : old))
    .toSorted((one, other) => other.score - one.score || other.up - one.up);
  return { ok: true, track: tracks.find((old) => old.id === track_id) };
}

const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms);
const texts = (selector: string) =>
  [...document.querySelectorAll(`.gp-list.show ${selector}`)].map(({ textContent }) => textContent?.trim());
const click = (action: string) => document.querySelector<HTMLElement>(`[data-click="${action}"]`)?.click();

beforeAll(() => {
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      observe() {}
      unobserve() {}
    },
  );
});

beforeEach(async () => {
  vi.useFakeTimers();
  closeList();
  [tracks, lines, sent, gates] = [[track(1, 3), track(2, 2), track(3, 2)], [], [], []];
  provide(page, {
    showToast: vi.fn(),
    request: answerWith(async (path, { json }) => {
      const gate = gates.findIndex((one) => path.endsWith(one.path));
      const reply = answer(path, json);
      if (gate >= 0) await gates.splice(gate, 1)[0]?.until;
      return reply;
    }),
  });
  setAuthUser({ id: 1, name: 'Lena', email: '' });
  openList(1);
  await pass();
});

it('takes a vote back by the second press, even before the server has answered the first', async () => {
  const open = hold('/vote');
  click('up 3');
  click('up 3');
  click('down 2');
  click('down 2');
  open();
  await pass();
  expect(sent.toSorted((a, b) => JSON.stringify(a).localeCompare(JSON.stringify(b)))).toEqual([
    { 2: -1 },
    { 2: 0 },
    { 3: 0 },
    { 3: 1 },
  ]);
});

it('sorts by votes, of which no older answer makes anything undone', async () => {
  const open = hold('/api/gp/1');
  await pass(8000);
  click('up 3');
  await pass();
  expect(texts('.row-title')).toEqual(['Song 1', 'Song 3', 'Song 2']);
  open();
  await pass();
  expect(texts('.row-title')).toEqual(['Song 1', 'Song 3', 'Song 2']);
});

it('leaves the rows in their places while the pointer is at them', async () => {
  document.querySelector('.gp-tracks')?.dispatchEvent(new Event('pointermove'));
  click('up 3');
  await pass(1400);
  expect([texts('.row-title'), texts('.gp-votes b')]).toEqual([
    ['Song 1', 'Song 2', 'Song 3'],
    ['+3', '+2', '+3'],
  ]);
  await pass(200);
  expect(texts('.row-title')).toEqual(['Song 1', 'Song 3', 'Song 2']);
});

it("draws no other list's late answer, and closes none for it", async () => {
  const open = hold('/api/gp/1');
  await pass(8000);
  openList(2);
  await pass();
  open();
  await pass();
  expect([texts('h1'), texts('.row-title')]).toEqual([['Liste 2'], []]);
});

it('shows each line of the chat once, and who wrote what looks like a notice', async () => {
  lines = [line(1, 'Hallo'), line(2, '🎉 Emil hat die Party gestartet')];
  const open = hold('/chat?after=0');
  await pass(3000);
  click('back');
  openList(1);
  await pass();
  open();
  await pass(3000);
  expect(texts('.gp-line p')).toEqual(['Hallo']);
  expect(document.querySelector('.gp-list.show .gp-system')?.getAttribute('title')).toBe('Jonas');
});

it('takes an invitation away though the answer to it was lost', async () => {
  document.body.append(Object.assign(document.createElement('div'), { id: 'jamStartView' }));
  storeToken('lena');
  let invites = [{ list_id: 4, name: 'Frühstück', by: 'Mira' }];
  const request = answerWith(async (path) => {
    if (!path.includes('/invites/')) return { ok: true, lists: [], invites };
    invites = [];
    return { ok: false, unanswered: true };
  });
  provide(page, { request });
  await loadHomeBlock();
  click('accept 4');
  expect(document.querySelector('[data-click="accept 4"]')).not.toBeNull();
  await pass();
  expect(document.querySelector('[data-click="accept 4"]')).toBeNull();
});

it('offers no song that the user has put into the list under another of its names', async () => {
  tracks = [track(1, 3, { mine: true, track: 'Band - Lied.ytstream~x' })];
  state.favoritesCache = ['Band - Lied.mp3', 'Band - Neu.mp3'];
  openList(1);
  await pass();
  click('add');
  await pass();
  const offered = [...document.querySelectorAll('.gp-choice .row')];
  expect(offered.map((row) => [row.textContent?.trim(), row.getAttribute('aria-disabled')])).toEqual([
    ['Band - Neu', 'false'],
    ['Band - Lied', 'true'],
  ]);
});
