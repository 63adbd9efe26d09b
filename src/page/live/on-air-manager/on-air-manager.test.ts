// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { answerWith, openEmptyPage } from '../../../../test/page';
import { API, page, provide, state } from '../../core/page';
import { setAuthUser } from '../../core/session';
import { addView } from '../../frame/views/views';
import { byId } from '../../ui/markup/elements';
import { addManagerActions } from './manager-events';
import { manager } from './manager-state';
import { openManager } from './on-air-manager';

const me = {
  ok: true,
  id: 1,
  user_name: 'Lena',
  encoder: true,
  slots_free: 3,
  live: null,
  profile: { dj_name: 'DJ <b>Lena</b>', website: 'lena.example', website_status: 'rejected' },
};
let reply: object = me;

openEmptyPage();
addView('onairmgr');
provide(API, { authLogout: async () => ({ ok: true }) });
addManagerActions({ go() {} });
provide(state, {
  currentAuthUser: { id: 1, name: 'Lena', email: '' },
  lastPlaySnapshot: { name: null, position_ms: 0, duration_ms: 0 },
});

beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  provide(page, {
    request: answerWith((_, { json }) =>
      json ? { ...me, profile: { ...json, website_status: 'pending' } } : reply,
    ),
    showToast: vi.fn(),
  });
});

const texts = (...ids: string[]) => ids.map((id) => byId(id).textContent?.replace(/\s+/g, ' ').trim());
const canGo = () => byId('oamGo').querySelector('button')?.disabled === false;

it.each<[string, object, boolean, string]>([
  ['is free', {}, true, 'Bereit'],
  ['is blocked', { profile: { blocked: true } }, false, 'von einem Admin gesperrt'],
  ['finds no encoder', { encoder: false }, false, 'fehlt ffmpeg mit H.264'],
  ['finds no room', { slots_free: 0 }, true, 'schon zu viele DJs live'],
  ['meets an old server', { ok: false, error: 'Server-Update nötig' }, true, 'Bereit'],
])('a DJ who %s is told so, and may go live or not', async (_, answer, allowed, text) => {
  reply = { ...me, ...answer };
  await openManager();
  expect([canGo(), texts('oamSt')[0]]).toEqual([allowed, expect.stringContaining(text)]);
});

it('tells of a broadcast that runs elsewhere', async () => {
  reply = { ...me, live: {} };
  await openManager();
  expect(byId('oamErr').textContent).toMatch('Auf einem anderen Gerät');
  manager.err = '';
});

it("doesn't show the next user the former one's title", async () => {
  await openManager();
  setAuthUser({ id: 3, name: 'Mira', email: '' });
  const fields = ['oamTitle', 'oamObsTitle'].map((id) => byId(id, HTMLInputElement));
  const [title] = fields;
  if (title) title.value = 'Miras Nacht';
  title?.dispatchEvent(new Event('input', { bubbles: true }));
  expect(localStorage.getItem('kavoron_onair_cfg')).toContain('Miras Nacht');
  setAuthUser({ id: 4, name: 'Jonas', email: '' });
  expect(fields.map(({ value }) => value)).toEqual(['', '']);
  expect(localStorage.getItem('kavoron_onair_cfg')).not.toContain('Miras Nacht');
});

it('shows and changes who the DJ is to viewers', async () => {
  reply = me;
  await openManager();
  const [card] = texts('oamSide');
  expect(card).toContain('DJ <b>Lena</b>');
  expect(card).toContain('✕ Abgelehnt');

  byId('oamSide').querySelector('button')?.click();
  byId('oamSite', HTMLInputElement).value = 'neu.example';
  byId('oamSaveProfile').closest('form')?.requestSubmit();
  await vi.waitFor(() => expect(texts('oamSide')[0]).toContain('⏳ Wird geprüft'));
  expect(page.showToast).toHaveBeenCalledWith('Gespeichert – deine Webseite wird von einem Admin geprüft');
});
