// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { answerWith, openEmptyPage } from '../../../../test/page';
import '../../modules';
import { API, page, provide } from '../../core/page';
import { type Reply, RequestFailed, type RequestOptions } from '../../core/request';
import { type AuthUser, authToken, setAuthUser } from '../../core/session';
import { byId } from '../../ui/markup/elements';
import { startSignIn } from '../sign-in/sign-in';
import { startTwoFactor } from './two-factor';

/**
 * The capital in the address matters: a later sign-in writes it as `LENA@…` and must still find
 * the device token stored under this one.
 */
const lena: AuthUser = { id: 1, name: 'Lena', email: 'Lena@example.org' };
/**
 * Taken once, before a test has run. `startTwoFactor` wraps this function anew in each test, and
 * putting the first one back in `beforeEach` keeps those wrappers from piling up.
 */
const switchAuthForm = page.switchAuthForm;
const DEVICES = 'kavoron_trusted_devices';

/** What was asked for, in order, and the answers to come; a function answers later. */
let asked: [path: string, body: unknown][];
/**
 * The key is the last part of the path, so `/api/auth/2fa/verify` is answered by `verify`. A path
 * without an entry gets `{ ok: true }`.
 */
let answers: Record<string, object | (() => object | Promise<object>)>;

const code = () => byId('tf2Code', HTMLInputElement);
const status = () => byId('authStatus').textContent;
const press = (id: string) => byId(id).click();
/** From the field, since the test's document has another form in its events than in itself. */
const submit = () => code().dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));

/**
 * Setting `value` from a script fires no event, so `input` is sent by hand. It bubbles, to reach a
 * handler further up.
 */
function type(field: HTMLInputElement, text: string): void {
  field.value = text;
  field.dispatchEvent(new Event('input', { bubbles: true }));
}

/** Signs in up to the code step; completes with what the sign-in form hears in the end. */
async function signIn(): Promise<{ result: Promise<Reply> }> {
  // Not awaited, since it settles only when the code step is over. It is returned inside an object
  // because an async function that returned the bare promise would wait for it, and the tests
  // could never type a code.
  const result = API.authLogin('Lena@example.org', 'musik');
  await vi.waitFor(() => expect(byId('auth2faForm').hidden).toBe(false));
  return { result };
}

// The order counts: the page has to be empty and the requests replaced before the two start
// functions run, and the sign-in form has to exist because the code form is placed after it.
beforeEach(() => {
  localStorage.clear();
  openEmptyPage();
  asked = [];
  answers = {
    login: { ok: false, needs_2fa: true, challenge: 'c1', method: 'totp' },
    verify: { ok: true, token: 'mine', user: lena, device_token: 'trusted' },
  };
  provide(page, {
    switchAuthForm,
    request: answerWith(async (path, { json }: RequestOptions) => {
      // The trip through JSON drops undefined fields, as a real request body would, and copies the
      // rest. A request without a body is noted as null.
      asked.push([path.replace('/api/auth/', ''), JSON.parse(JSON.stringify(json ?? null))]);
      const answer = answers[path.split('/').at(-1) ?? ''] ?? { ok: true };
      return typeof answer === 'function' ? answer() : answer;
    }),
  });
  setAuthUser(null);
  startSignIn();
  startTwoFactor();
});

it('sends a pasted code once, however often it is pressed, and trusts the device from then on', async () => {
  const { result } = await signIn();
  // Six digits already send the code while typing. The submit and the resend that follow meet a
  // busy step, so `asked` holds a single `2fa/verify` and no `2fa/resend`.
  type(code(), '123 456');
  submit();
  press('tf2Resend');
  expect(await result).toMatchObject({ ok: true, user: lena });
  expect(authToken()).toBe('mine');
  answers['login'] = { ok: true, token: 'next', user: lena };
  // The device token from the first sign-in goes along now, so the server can answer without
  // asking for a code.
  await API.authLogin('LENA@example.org', 'musik');
  expect(asked).toEqual([
    ['login', { email: 'Lena@example.org', password: 'musik' }],
    ['2fa/verify', { challenge: 'c1', code: '123456', remember: true }],
    ['login', { email: 'LENA@example.org', password: 'musik', device_token: 'trusted' }],
  ]);
});

it.each([
  ['back', () => press('tf2Back'), 'Anmelden'],
  ['to another form', () => page.switchAuthForm('forgot'), 'Passwort vergessen'],
])('drops an answer that comes after the way %s', async (_, leave, title) => {
  let answer = (_: object) => {};
  // The answer is held back: `answer` becomes the promise's `resolve`, and the test calls it after
  // the step has been left.
  answers['verify'] = () => new Promise<object>((resolve) => (answer = resolve));
  const { result } = await signIn();
  type(code(), '123456');
  leave();
  expect(await result).toEqual({ ok: false, error: ' ' });
  answer({ ok: true, token: 'late', device_token: 'late' });
  // A timer runs after the pending promise callbacks, so the late answer has passed through `ask`
  // before the storage is checked.
  await new Promise((resolve) => setTimeout(resolve));
  expect([authToken(), localStorage.getItem(DEVICES)]).toEqual(['', null]);
  expect([byId('authTitle').textContent, byId('auth2faForm').hidden]).toEqual([title, true]);
});

it('stays for another try after a wrong code, and ends with the challenge', async () => {
  const { result } = await signIn();
  // Five digits are refused on the page itself: the count of 1 is the login, with no `verify`
  // after it.
  type(code(), '12345');
  submit();
  expect([status(), asked.length]).toEqual(['Bitte den 6-stelligen Code eingeben.', 1]);
  answers['verify'] = { ok: false };
  type(code(), '123456');
  await vi.waitFor(() => expect([status(), code().value]).toEqual(['Falscher Code', '']));
  // A server that fails says nothing of the code.
  answers['verify'] = { ok: false, httpStatus: 500 };
  type(code(), '123456');
  await vi.waitFor(() => expect(status()).toContain('Fehler im Kavoron-Server'));
  // Unlike the two failures before, `expired` ends the step: `result` settles and the login form
  // is back.
  answers['verify'] = { ok: false, expired: true, error: 'Abgelaufen' };
  type(code(), '654321');
  expect(await result).toEqual({ ok: false, error: 'Abgelaufen' });
  expect(byId('authLoginForm').hidden).toBe(false);
});

it.each([
  [0, 'Keine Verbindung zum Server – Internet oder Server prüfen'],
  [503, 'Server nicht erreichbar (HTTP 503: Kavoron-Server läuft nicht oder startet gerade)'],
  [500, 'Server nicht erreichbar (HTTP 500: Fehler im Kavoron-Server)'],
  [404, 'Server nicht erreichbar (HTTP 404: unerwartete Antwort)'],
])('says what is wrong with a server that answers %i without JSON', async (httpStatus, error) => {
  answers['login'] = () => Promise.reject(new RequestFailed('', httpStatus));
  expect(await API.authLogin('a', 'b')).toMatchObject({ ok: false, error });
});
