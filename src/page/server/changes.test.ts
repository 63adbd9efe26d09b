// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import type { ReplyRecord } from '../core/request';
import type { Changes } from './changes';

interface Note {
  track: string;
  text: string;
}

/** What was sent and isn't answered yet. */
let sent: { text: string; answer(reply: ReplyRecord): void }[];
let toasts: string[];
let shown: string[];

/** Starts the page, which finds on the device what the last one left there; the notes may come after the sign-in. */
async function start(userId = 1, isLate = false) {
  vi.resetModules();
  sent = [];
  shown = [];
  const { page, provide } = await import('../core/page');
  const { joinSession, setAuthUser } = await import('../core/session');
  const { startLoaded } = await import('../core/started');
  const { changesOf } = await import('./changes');
  startLoaded();
  provide(page, { showToast: (text) => void toasts.push(text) });
  const signIn = (id: number) => setAuthUser({ id, name: `${id}`, email: '' });
  if (isLate) signIn(userId);
  let notes = {} as Changes<Note>;
  await joinSession(async () => {
    notes = changesOf<Note>('note', {
      touches: ({ track }) => [track],
      send: ({ text }) => new Promise((answer) => sent.push({ text, answer })),
      update: () => {
        shown = notes.open().map(({ text }) => text);
      },
      merge: (_, later) => later,
    });
  });
  signIn(userId);
  return { notes, signIn };
}

const LOST: ReplyRecord = { ok: false, unanswered: true };
async function answerAll(reply: ReplyRecord): Promise<void> {
  for (const { answer } of sent.splice(0)) answer(reply);
  await vi.advanceTimersByTimeAsync(0);
}
const onTheirWay = () => sent.map(({ text }) => text);

beforeEach(() => {
  vi.useFakeTimers();
  localStorage.clear();
  toasts = [];
});

it('sends at once what touches other things, and of the same only the newest', async () => {
  const { notes } = await start();
  for (const text of ['a1', 'b1', 'a2', 'a3']) void notes.make({ track: text.charAt(0), text });
  expect([onTheirWay(), shown]).toEqual([
    ['a1', 'b1'],
    ['a1', 'b1', 'a3'],
  ]);
  await answerAll({ ok: true });
  expect([onTheirWay(), shown]).toEqual([['a3'], ['a3']]);
  await answerAll({ ok: true });
  expect([onTheirWay(), shown, toasts, localStorage.getItem('kavoron_changes_v1_1')]).toEqual([
    [],
    [],
    [],
    null,
  ]);
});

it('tells a refusal, and keeps it for no other try', async () => {
  const { notes } = await start();
  const made = notes.make({ track: 'a', text: 'a1' });
  await answerAll({ ok: false, error: 'Voll', httpStatus: 507 });
  expect([await made, shown, onTheirWay()]).toEqual([{ ok: false, error: 'Voll', httpStatus: 507 }, [], []]);
});

it('tries again after a lost answer, silently the first time, and tells the user how it goes on', async () => {
  const { notes } = await start();
  void notes.make({ track: 'a', text: 'a1' });
  await answerAll(LOST);
  expect([onTheirWay(), toasts]).toEqual([['a1'], []]);
  await answerAll({ ok: false, httpStatus: 503 });
  expect([onTheirWay(), toasts.length, shown]).toEqual([[], 1, ['a1']]);
  await vi.advanceTimersByTimeAsync(10_000);
  await answerAll({ ok: true });
  expect([shown, toasts.at(-1)]).toEqual([[], 'Deine Änderungen sind jetzt gespeichert']);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(onTheirWay()).toEqual([]);
});

it('never says that all is saved after something was refused', async () => {
  const { notes } = await start();
  const tellRefusal = ({ error = '' }: ReplyRecord) => toasts.push(error);
  for (const track of ['a', 'b']) void notes.make({ track, text: track }).then(tellRefusal);
  for (const _ of [1, 2]) await answerAll(LOST);
  await vi.advanceTimersByTimeAsync(10_000);
  sent.shift()?.answer({ ok: false, error: 'Voll' });
  await answerAll({ ok: true });
  expect(toasts.slice(1)).toEqual(['Voll', '']);
});

it.each(['a restart', 'a sign-out'])('tells its user what the server refuses after %s', async (event) => {
  const former = await start();
  for (const track of ['a', 'b', 'c']) void former.notes.make({ track, text: track });
  const { signIn } = event === 'a restart' ? await start() : former;
  signIn(2);
  sent.shift()?.answer({ ok: false, error: 'Voll' });
  await answerAll(LOST);
  expect(toasts).toEqual([]);
  signIn(1);
  sent.shift()?.answer({ ok: false, error: 'Voll' });
  await answerAll({ ok: false });
  expect(toasts).toEqual(['Voll', 'Speichern fehlgeschlagen']);
});

it('sends what was left unsent after a restart, and only for whom it was', async () => {
  const former = await start();
  void former.notes.make({ track: 'a', text: 'a1' });
  void former.notes.make({ track: 'a', text: 'a2' });
  await answerAll(LOST);
  const { signIn } = await start(2);
  expect(onTheirWay()).toEqual([]);
  signIn(1);
  expect([onTheirWay(), shown]).toEqual([['a1'], ['a1', 'a2']]);
  await answerAll({ ok: true });
  await answerAll({ ok: true });
  expect(localStorage.getItem('kavoron_changes_v1_1')).toBeNull();
});

it('sends what was left unsent when its feature starts after the sign-in', async () => {
  const former = await start();
  void former.notes.make({ track: 'a', text: 'a1' });
  await start(1, true);
  expect([onTheirWay(), shown]).toEqual([['a1'], ['a1']]);
});

it('tells what the server has changed while it was asked something', async () => {
  const { notes } = await start();
  void notes.make({ track: 'a', text: 'a1' });
  void notes.make({ track: 'b', text: 'b1' });
  const { changed } = await notes.during(async () => {
    sent.shift()?.answer({ ok: true });
    await vi.advanceTimersByTimeAsync(0);
  });
  expect(changed).toEqual([{ track: 'a', text: 'a1' }]);
});
