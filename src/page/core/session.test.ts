// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { type AuthUser, onSignInChange, onUserChange, perUser, setAuthUser } from './session';
import { createTurns, sameUser } from './turns';

const user = (id: number): AuthUser => ({ id, name: `user ${id}`, email: `${id}@example.org` });

beforeEach(() => setAuthUser(null));

it('tells every sign-in and sign-out once, and apart from those another user', () => {
  const seen: unknown[] = [];
  onSignInChange((now) => seen.push(now?.id ?? 'out'));
  onUserChange(() => seen.push('another'));
  for (const now of [user(1), user(1), null, user(1), user(2), null, null, user(3)]) setAuthUser(now);
  expect(seen).toEqual([1, 'out', 1, 'another', 2, 'out', 'another', 3]);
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

it('knows after a restart who was there last', async () => {
  setAuthUser(user(4));
  vi.resetModules();
  const restarted = await import('./session');
  const listener = vi.fn();
  restarted.onUserChange(listener);
  restarted.setAuthUser(user(4));
  expect(listener).not.toHaveBeenCalled();
  restarted.setAuthUser(user(5));
  expect(listener).toHaveBeenCalledOnce();
});
