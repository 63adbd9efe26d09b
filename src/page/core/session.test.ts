// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { type AuthUser, joinSession, onSignInChange, onUserChange, perUser, setAuthUser } from './session';
import { createReading, createTurns, sameUser } from './turns';

/**
 * Each call makes a new object, so a repeated `user(1)` is the same user only by the id, which is
 * all that `setAuthUser` compares.
 */
const user = (id: number): AuthUser => ({ id, name: `user ${id}`, email: `${id}@example.org` });

// Only signs out: the listeners and the last user's id stay in the module from test to test. The
// next test has to run first, since it counts on no last user being known.
beforeEach(() => setAuthUser(null));

it('tells every sign-in and sign-out once, and apart from those another user', () => {
  const seen: unknown[] = [];
  onSignInChange((now) => seen.push(now?.id ?? 'out'));
  onUserChange(() => seen.push('another'));
  // The second `user(1)` and the second of two nulls change no id and stay silent. User 3 is
  // compared with user 2, whose id outlasts the sign-out, so "another" comes before 3.
  for (const now of [user(1), user(1), null, user(1), user(2), null, null, user(3)]) setAuthUser(now);
  expect(seen).toEqual([1, 'out', 1, 'another', 2, 'out', 'another', 3]);
});

it('tells what starts after the sign-in of the user who is there, and nothing else', async () => {
  const seen: string[] = [];
  const listen = (who: string) => async () => {
    onUserChange(() => seen.push(`${who}: another`));
    onSignInChange((now) => seen.push(`${who}: ${now?.id}`));
  };
  // Stands for a user 6 of an earlier start. Until `joinSession` has run, a change from a known
  // user isn't written, so the 6 is still there to be told.
  localStorage.setItem('kavoron_last_user', '6');
  setAuthUser(user(7));
  setAuthUser(null);
  setAuthUser(user(7));
  // The page may be loaded anew before all have heard of the new user.
  expect(localStorage.getItem('kavoron_last_user')).toBe('6');
  await joinSession(listen('late'));
  expect(seen).toEqual(['late: another', 'late: 7']);
  setAuthUser(null);
  setAuthUser(user(7));
  // The listeners of "late" have heard the sign-out and sign-in just above; only what the second
  // join tells shall count.
  seen.length = 0;
  await joinSession(listen('later'));
  expect(seen).toEqual(['later: 7']);
});

it('holds what belongs to a user until they sign out, and nothing that arrives later', () => {
  const likes = perUser(() => [] as string[]);
  const drawn: number[] = [];
  onSignInChange(() => drawn.push(likes().length));
  setAuthUser(user(1));
  const mine = likes();
  mine.push('song');
  expect(likes()).toEqual(['song']);
  setAuthUser(null);
  // `mine` is still the array from before the sign-out, so this push can't reach the one that
  // `likes()` has made since.
  mine.push('late');
  expect(likes()).toEqual([]);
  setAuthUser(user(1));
  expect([likes(), drawn]).toEqual([[], [0, 0, 0]]);
});

it('drops answers after a newer request and for a user who is gone, not after a mere sign-out', () => {
  const turn = createTurns();
  setAuthUser(user(1));
  const [first, second, isTheirs] = [turn(), turn(), sameUser()];
  expect([first(), second()]).toEqual([false, true]);
  setAuthUser(null);
  setAuthUser(user(1));
  expect([second(), isTheirs()]).toEqual([true, true]);
  setAuthUser(user(2));
  expect([second(), isTheirs()]).toEqual([false, false]);
});

it('takes the first good answer of a reading, and none older than that or for a user who is gone', async () => {
  setAuthUser(user(1));
  const answers: ((answer: { ok: boolean; list?: string }) => void)[] = [];
  const taken: unknown[] = [];
  const read = createReading<{ ok: boolean; list?: string }>(
    () => new Promise((resolve) => answers.push(resolve)),
    ({ list }) => taken.push(list),
  );
  // `read` takes no argument: the letters only make four requests, numbered 1 to 4.
  const replies = ['a', 'b', 'c', 'd'].map(read);
  answers[0]?.({ ok: false });
  answers[2]?.({ ok: true, list: 'c' });
  // Request 2 answers after 3 was taken, so its caller gets "b" but `take` doesn't.
  answers[1]?.({ ok: true, list: 'b' });
  answers[3]?.({ ok: true, list: 'd' });
  // The first has no good answer of its own.
  expect((await Promise.all(replies)).map(({ list }) => list)).toEqual(['d', 'b', 'c', 'd']);
  expect(taken).toEqual(['c', 'd']);
  const late = read();
  setAuthUser(user(2));
  answers[4]?.({ ok: true, list: 'e' });
  expect([(await late).ok, taken]).toEqual([false, ['c', 'd']]);
});

it('knows after a restart who was there last', async () => {
  setAuthUser(user(4));
  // The import below then runs the module afresh, and it reads the last id, 4, from the local
  // storage.
  vi.resetModules();
  const restarted = await import('./session');
  const listener = vi.fn();
  restarted.onUserChange(listener);
  restarted.setAuthUser(user(4));
  expect(listener).not.toHaveBeenCalled();
  restarted.setAuthUser(user(5));
  expect(listener).toHaveBeenCalledOnce();
});
