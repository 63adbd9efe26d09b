// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { answerWith, openEmptyPage } from '../../../../test/page';
import { page, provide } from '../../core/page';
import { setAuthUser } from '../../core/session';
import { settingsPage } from '../../frame/settings/settings-pages';
import { startListenPermission, toggleListenPermission } from './listen-permission';

openEmptyPage();
startListenPermission();
document.body.append(settingsPage('community'));
provide(page, { request: answerWith(() => ({ ok: true })) });

const signIn = (id: number) => setAuthUser({ id, name: `${id}`, email: '' });
const isAllowed = () => localStorage.getItem('kavoron_allow_listeners') !== '0';

it('keeps for each user of the computer whether others may hear along', () => {
  signIn(1);
  // As a release left it that knew only one value for all.
  localStorage.setItem('kavoron_allow_listeners', '0');
  signIn(2);
  expect(isAllowed()).toBe(true);
  signIn(3);
  toggleListenPermission(false);
  const seen = [1, 2, 3].map((id) => {
    signIn(id);
    return isAllowed();
  });
  expect(seen).toEqual([false, true, false]);
  signIn(1);
  toggleListenPermission(true);
  signIn(3);
  signIn(1);
  expect(isAllowed()).toBe(true);
});
