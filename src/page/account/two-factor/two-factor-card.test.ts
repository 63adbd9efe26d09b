// @vitest-environment happy-dom
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { answerWith, openEmptyPage } from '../../../../test/page';
import '../../modules';
import { page, provide } from '../../core/page';
import { type AuthUser, setAuthUser } from '../../core/session';
import { startSettingsWindow } from '../../frame/settings/settings-window';
import { byId } from '../../ui/markup/elements';
import { startTwoFactorCard } from './two-factor-card';

const lena: AuthUser = { id: 1, name: 'Lena', email: 'Lena@example.org' };
const DEVICES = 'kavoron_trusted_devices';

let answers: Record<string, object>;
let asked: [path: string, body: unknown][];

const card = () => byId('twoFactorCard');
const act = (action: string) => card().querySelector<HTMLElement>(`[data-click="${action}"]`)?.click();

function type(text: string): void {
  const field = byId('tfCode', HTMLInputElement);
  field.value = text;
  field.dispatchEvent(new Event('input', { bubbles: true }));
}

beforeAll(() => {
  openEmptyPage();
  startSettingsWindow();
  startTwoFactorCard();
});

beforeEach(async () => {
  asked = [];
  answers = {
    status: { ok: true, enabled: true, method: 'totp', methods: ['totp'], trusted_devices: 1 },
    begin: { ok: true, uri: 'otpauth://totp/x', secret: 'GEHEIM', pretty: 'GEH EIM' },
  };
  provide(page, {
    showConfirm: async () => true,
    request: answerWith((path, { json }) => {
      asked.push([path, json]);
      return answers[path.split('/').at(-1) ?? ''] ?? { ok: true };
    }),
  });
  localStorage.setItem(DEVICES, '{"lena@example.org":"trusted"}');
  setAuthUser(null);
  setAuthUser(lena);
  window.KavoronSettings?.open('design');
  window.KavoronSettings?.open('account');
  await vi.waitFor(() => expect(card().hidden).toBe(false));
});

it('trusts the device on when the server refuses to forget it', async () => {
  answers['forget-devices'] = { ok: false, error: 'Gerade nicht' };
  act('forget');
  await vi.waitFor(() => expect(byId('tfMsg').textContent).toBe('Gerade nicht'));
  expect(localStorage.getItem(DEVICES)).toContain('trusted');
  answers['forget-devices'] = { ok: true };
  act('forget');
  await vi.waitFor(() => expect(localStorage.getItem(DEVICES)).toBe('{}'));
});

it('tells of a switch once, and only when it was made', async () => {
  const changed = vi.fn();
  window.addEventListener('kavoron-2fa-changed', changed);
  act('off');
  answers['confirm'] = { ok: false };
  type('123456');
  await vi.waitFor(() => expect(byId('tfMsg').textContent).toBe('Falscher Code'));
  expect(changed).not.toHaveBeenCalled();
  answers['confirm'] = { ok: true, device_token: 'new' };
  type('654 321');
  await vi.waitFor(() => expect(changed).toHaveBeenCalledOnce());
  expect(asked).toContainEqual(['/api/auth/2fa/confirm', { code: '654321', enable: false }]);
  expect(localStorage.getItem(DEVICES)).toBe('{}');
});

it('knows of a switch whose answer was lost', async () => {
  act('off');
  answers['confirm'] = { ok: false, unanswered: true };
  answers['status'] = { ok: true, enabled: false, methods: ['totp'] };
  type('123456');
  await vi.waitFor(() =>
    expect([localStorage.getItem(DEVICES), byId('tfState').textContent]).toEqual(['{}', 'Aus']),
  );
  expect(document.getElementById('tfCode')).toBeNull();
});

it('says that there is no connection, and stays', async () => {
  act('off');
  answers['confirm'] = answers['status'] = { ok: false, unanswered: true, error: 'Keine Verbindung' };
  type('123456');
  await vi.waitFor(() => expect(byId('tfMsg').textContent).toBe('Keine Verbindung'));
  expect([card().hidden, document.getElementById('tfCode')]).toEqual([false, expect.anything()]);
});

it('shows the key of an unfinished set-up to nobody else', async () => {
  act('choose');
  act('m-totp');
  await vi.waitFor(() => expect(card().textContent).toContain('GEH EIM'));
  setAuthUser({ ...lena, id: 2 });
  expect([card().hidden, card().innerHTML.includes('GEH')]).toEqual([true, false]);
});
