// @vitest-environment happy-dom
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { answerWith, openEmptyPage } from '../../../../test/page';
import '../../modules';
import { page, provide } from '../../core/page';
import { type AuthUser, setAuthUser } from '../../core/session';
import { startLoaded } from '../../core/started';
import { startSettingsWindow } from '../../frame/settings/settings-window';
import { byId } from '../../ui/markup/elements';
import { startLinkedApps } from './linked-apps';
import { lastUse } from './linked-apps-views';

const lena: AuthUser = { id: 1, name: 'Lena', email: 'lena@example.org' };

let answers: Record<string, object | Promise<object>>;
let asked: [path: string, body: unknown][];

const card = () => byId('linkedAppsCard');
const field = () => byId('lkCode', HTMLInputElement);
const act = (action: string) => card().querySelector<HTMLElement>(`[data-click="${action}"]`)?.click();

function type(text: string, caret = text.length): void {
  field().value = text;
  field().setSelectionRange(caret, caret);
  field().dispatchEvent(new Event('input', { bubbles: true }));
}
const enter = () =>
  card()
    .querySelector('form')
    ?.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));

beforeAll(() => {
  history.replaceState(null, '', '?link=wxyz1234#top');
  openEmptyPage();
  startSettingsWindow();
  startLinkedApps();
  startLoaded();
});

beforeEach(() => {
  asked = [];
  answers = {
    peek: { ok: true, code: 'ABCDEFGH', name: '<i>App</i>', app: 'app' },
    list: { ok: true, links: [] },
  };
  provide(page, {
    showConfirm: async () => true,
    showToast: vi.fn(),
    request: answerWith((path, { json }) => {
      asked.push([path, json]);
      return answers[path.split('/').at(-1) ?? ''] ?? { ok: true };
    }),
  });
});

it('opens the code in the address as soon as somebody is signed in', async () => {
  expect([location.search, asked]).toEqual(['?link=wxyz1234', []]);
  setAuthUser(lena);
  await vi.waitFor(() => expect(card().textContent).toContain('„<i>App</i>“ möchte Kavoron steuern'));
  expect(asked).toContainEqual(['/api/link/peek', { code: 'WXYZ-1234' }]);
  expect([location.search, location.hash, window.KavoronSettings?.isOn('account')]).toEqual([
    '',
    '#top',
    true,
  ]);
});

it.each([
  ['abcd efgh', 9, 'ABCD-EFGH', 9],
  ['AB-CD-EF-GH-IJ', 14, 'ABCD-EFGH', 9],
  ['ABxCD-EFG', 3, 'ABXC-DEFG', 3],
])('groups "%s", and leaves the caret where it is', (typed, caret, shown, then) => {
  type(typed, caret);
  expect([field().value, field().selectionStart]).toEqual([shown, then]);
});

it('links once, however often it is pressed, and keeps the request when the server refuses', async () => {
  type('ABCDEFG');
  enter();
  expect([asked, byId('lkMsg').className]).toEqual([[], 'hint error']);
  type('ABCDEFGH');
  enter();
  await vi.waitFor(() => expect(byId('lkMsg').textContent).toBe(''));
  answers['approve'] = { ok: false, error: 'Abgelaufen' };
  act('allow');
  act('deny');
  await vi.waitFor(() => expect(byId('lkMsg').textContent).toBe('Abgelaufen'));
  expect(asked.filter(([path]) => path.endsWith('approve'))).toEqual([
    ['/api/link/approve', { code: 'ABCDEFGH', deny: false }],
  ]);
  answers['approve'] = { ok: true };
  answers['list'] = { ok: true, links: [{ id: 7, app: 'app', created: 1_780_000_000 }] };
  act('allow');
  await vi.waitFor(() => expect(byId('lkList').textContent).toContain('verknüpft am 28.05.2026'));
  expect([field().value, byId('lkAsk').textContent]).toEqual(['', '']);

  // A list that can't be read doesn't hide who may control the music.
  answers['list'] = { ok: false, error: 'Gerade nicht' };
  await window.KavoronLinks?.reload();
  expect(byId('lkList').textContent).toMatch(/Gerade nicht.*app/s);
});

it('closes a request whose allowance has arrived though the answer was lost', async () => {
  const old = { id: 7, app: 'app', created: 1_780_000_000 };
  answers['list'] = { ok: true, links: [old] };
  await window.KavoronLinks?.reload();
  type('ABCDEFGH');
  enter();
  await vi.waitFor(() => expect(byId('lkAsk').textContent).toContain('möchte Kavoron steuern'));
  answers['approve'] = { ok: false, unanswered: true, error: 'Server nicht erreichbar' };
  act('allow');
  await vi.waitFor(() => expect(asked.at(-1)?.[0]).toBe('/api/link/list'));
  expect(byId('lkAsk').textContent).not.toBe('');
  answers['list'] = { ok: true, links: [old, { ...old, id: 8 }] };
  // The code is used up.
  answers['approve'] = { ok: false, error: 'Diesen Code gibt es nicht' };
  act('allow');
  await vi.waitFor(() => expect(byId('lkAsk').textContent).toBe(''));
  expect([byId('lkMsg').textContent, field().value]).toEqual(['', '']);
});

it('leaves neither a code nor a late answer to the next user', async () => {
  let answer = (_: object) => {};
  answers['peek'] = new Promise<object>((resolve) => {
    answer = resolve;
  });
  type('ABCDEFGH');
  enter();
  setAuthUser({ ...lena, id: 2 });
  answer({ ok: true, code: 'ABCDEFGH', name: 'App', app: 'app' });
  await new Promise((resolve) => setTimeout(resolve));
  expect([field().value, byId('lkAsk').textContent, card().ariaBusy]).toEqual(['', '', null]);
});

it.each([
  [null, 'noch nicht benutzt'],
  [119, 'gerade eben benutzt'],
  [59.5 * 60, 'vor 60 Min. benutzt'],
  [3600, 'vor 1 Std. benutzt'],
  [86_400, 'zuletzt benutzt am 27.05.2026'],
])('tells that an app was used %s seconds ago', (ago, text) => {
  const now = 1_780_000_000;
  expect(lastUse(ago && now - ago, now)).toBe(text);
});
