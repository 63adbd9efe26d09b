// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { answerWith } from '../../../../test/page';
import { page, provide } from '../../core/page';
import { setAuthUser, storeToken } from '../../core/session';
import { api, checkAdmin, isUnlocked, keepSession, lockArea } from './admin-session';

/** The server's answers to what was asked, from the first on. */
const answers: ((answer: object) => void)[] = [];
const answer = (fields: object) => answers.shift()?.({ ok: true, is_admin: true, ...fields });

it('believes no answer about a session that was opened or ended meanwhile', async () => {
  provide(page, { request: answerWith(() => new Promise((resolve) => answers.push(resolve))) });
  storeToken('token');
  setAuthUser({ id: 1, name: 'Ada', email: 'ada@example.org' });

  const early = checkAdmin();
  keepSession('session');
  const later = checkAdmin();
  const [answerEarly] = answers.splice(0, 1);
  answer({ unlocked: true });
  await later;
  answerEarly?.({ ok: true, is_admin: true, unlocked: false });
  await early;
  expect([isUnlocked(), sessionStorage.getItem('kavoron_admin_session')]).toEqual([true, 'session']);

  const asked = checkAdmin();
  const locking = lockArea();
  expect(isUnlocked()).toBe(false);
  answer({ unlocked: true });
  answer({});
  await Promise.all([asked, locking]);
  expect(isUnlocked()).toBe(false);
});

it('locks the area when the server has ended the session, and forgets all with the user', async () => {
  keepSession('session');
  const check = checkAdmin();
  answer({ unlocked: true });
  await check;
  const refused = api('/api/adminx/log');
  answer({ ok: false, httpStatus: 401 });
  await refused;
  expect([isUnlocked(), sessionStorage.getItem('kavoron_admin_session')]).toEqual([false, null]);

  keepSession('session');
  setAuthUser(null);
  expect(sessionStorage.getItem('kavoron_admin_session')).toBeNull();
});
