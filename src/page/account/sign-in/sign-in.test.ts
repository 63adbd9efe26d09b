// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { API, page, provide, state, wrap } from '../../core/page';
import { RequestFailed } from '../../core/request';
import {
  type AuthUser,
  authToken,
  onUserChange,
  setAuthUser,
  storeToken,
  tellRefusedToken,
} from '../../core/session';
import { startSidebar } from '../../frame/sidebar/sidebar';
import { loadHomePlaylists } from '../../music/home/playlist-shelf';
import { byId } from '../../ui/markup/elements';
import { startSignIn } from './sign-in';
import { checkAuthOnLoad, foreseeUser } from './sign-in-check';

// The home view isn't there.
vi.mock('../../music/home/playlist-shelf');
// With no factory given, vitest replaces the module's functions by spies that return undefined, so
// the shelf loading that follows a sign-in runs through without any work.
vi.mock('../../music/home/recent-stations');

const user = (id: number): AuthUser => ({ id, name: `Nutzer ${id}`, email: `${id}@example.org` });
/**
 * Speaks of the sign-in screen, not of the page: true means that the gate still covers everything,
 * so a successful sign-in reads as false in the checks below.
 */
const isShown = () => !byId('authGate').classList.contains('hidden');
const status = () => byId('authStatus').textContent;
const title = () => byId('authTitle').textContent;

/** Fills the form's fields in their order and presses its button. */
async function send(form: string, ...texts: string[]): Promise<void> {
  const fields = byId(form).querySelectorAll('input');
  texts.forEach((text, index) => {
    const field = fields[index];
    if (field) field.value = text;
  });
  // The large button is the form's submit button, so the click goes through the form's submit
  // event and its data-submit action, as a user's press would.
  byId(form).querySelector<HTMLElement>('button.large')?.click();
  // The click doesn't hand back the promise of the sending, so its end is read from the page: no
  // element is marked busy any more.
  await vi.waitFor(() => expect(document.querySelector('.busy')).toBeNull());
}

beforeEach(() => {
  document.body.innerHTML = '<div id="authGate"></div><nav id="sidebar"></nav><b id="sidebarAccount"></b>';
  // Provided anew before each test, because several tests put other answers in their place.
  provide(API, {
    authLogin: async () => ({ ok: true, user: user(1) }),
    authLogout: async () => ({ ok: true }),
  });
  provide(page, { showToast: vi.fn() });
  setAuthUser(null);
  // Has to come after the body is filled, for it draws the three forms into authGate, and the
  // helpers above look for elements inside them.
  startSignIn();
});

it('signs in with the password as typed, and shows the page', async () => {
  const login = vi.spyOn(API, 'authLogin');
  await send('authLoginForm', ' lena@example.org ', 'musik ');
  // Only the address is trimmed. A space at the end of a password may belong to it, so 'musik '
  // must arrive unchanged.
  expect(login).toHaveBeenCalledWith('lena@example.org', 'musik ');
  expect([isShown(), byId('sidebarAccount').textContent]).toEqual([false, 'Nutzer 1']);
  expect(loadHomePlaylists).toHaveBeenCalledOnce();
});

// The server's own text wins and is shown as plain text, tags included. A reply that is ok but
// names no user counts as failed, and a status from 500 up gives the outage text instead of the
// general one.
it.each([
  [{ ok: false, error: 'Falsches <b>Passwort</b>' }, 'Falsches <b>Passwort</b>'],
  [{ ok: false }, 'Anmeldung fehlgeschlagen'],
  [{ ok: true }, 'Anmeldung fehlgeschlagen'],
  [{ ok: false, httpStatus: 503 }, 'Server nicht erreichbar. Bitte versuch es gleich nochmal.'],
])('stays when the server answers %o', async (reply, text) => {
  provide(API, { authLogin: async () => reply });
  await send('authLoginForm', 'lena@example.org', 'musik');
  expect([isShown(), status(), state.currentAuthUser]).toEqual([true, text, null]);
});

// Names and addresses are trimmed before the check, so ' ' counts as empty. In the second case the
// name is filled and the address is the first empty field, so the mark and the keyboard go there.
it.each([
  ['authLoginForm', ['lena@example.org', ''], 'Bitte E-Mail und Passwort eingeben', 'authLoginPassword'],
  ['authRegisterForm', ['Lena', ' ', 'musik'], 'Bitte alle Felder ausfüllen', 'authRegEmail'],
  ['authForgotForm', [' '], 'Bitte E-Mail eingeben', 'authForgotEmail'],
])('asks for what is missing in %s, at the field', async (form, texts, text, field) => {
  await send(form, ...texts);
  const faulty = () => [...document.querySelectorAll('[aria-invalid]')].map(({ id }) => id);
  expect([status(), faulty()]).toEqual([text, [field]]);
  // The listener that clears the message sits on the gate, not on the field, so the event has to
  // bubble to reach it.
  byId(field).dispatchEvent(new Event('input', { bubbles: true }));
  expect([status(), faulty()]).toEqual(['', []]);
});

it('ends a registration on the sign-in form, also for those who wrap the change of forms', async () => {
  const changes: string[] = [];
  // Both the button and the end of a registration call the operation through page, not the local
  // function, which is why the wrapper sees 'register' and then 'login'.
  const beneath = wrap(page, 'switchAuthForm', (which) => {
    changes.push(which);
    beneath(which);
  });
  provide(API, { authRegister: async () => ({ ok: true }) });
  document.querySelector<HTMLElement>('[data-click="switch register"]')?.click();
  expect([title(), byId('authLoginForm').hidden]).toEqual(['Registrieren', true]);
  await send('authRegisterForm', 'Lena', 'lena@example.org', 'musik1');
  expect([title(), changes, byId('authRegisterForm').hidden]).toEqual([
    'Anmelden',
    ['register', 'login'],
    true,
  ]);
  expect(byId('authLoginEmail', HTMLInputElement).value).toBe('');
  // Switching forms empties the status line, so this text survives only because it is set after
  // the switch.
  expect(status()).toBe('Fast fertig! Bitte bestätige deine E-Mail (Link im Postfach), dann hier anmelden.');
});

it('sends a form once while its answer is awaited', async () => {
  const forgot = vi.fn(async () => ({ ok: true }));
  provide(API, { authForgotPassword: forgot });
  // Not awaited yet: the click has already started the first request when the second submit
  // follows in the next line.
  const sent = send('authForgotForm', 'lena@example.org');
  byId('authForgotForm', HTMLFormElement).requestSubmit();
  await sent;
  expect(forgot).toHaveBeenCalledOnce();
});

it('tells everybody to drop what they hold before the next user sees the page', async () => {
  const seen: unknown[] = [];
  onUserChange(() => seen.push([state.currentAuthUser?.id, isShown()]));
  await send('authLoginForm', 'a', 'b');
  await page.logoutUser();
  expect([isShown(), status(), state.currentAuthUser, seen]).toEqual([true, '', null, []]);
  expect(byId('authLoginPassword', HTMLInputElement).value).toBe('');
  await send('authLoginForm', 'a', 'b');
  await page.logoutUser();
  provide(API, { authLogin: async () => ({ ok: true, user: user(2) }) });
  await send('authLoginForm', 'a', 'b');
  // Signing in again as user 1 adds nothing; only user 2 does. By then the state holds id 2 while
  // the gate still covers the page, because submitLogin sets the user before it hides the gate.
  expect(seen).toEqual([[2, true]]);
});

it('follows another window that signs in or out', async () => {
  // Browsers send this event only to the other windows of the same origin, so a change made here
  // has to be announced by hand.
  const tell = () => window.dispatchEvent(new StorageEvent('storage', { key: 'kavoron_auth_token' }));
  provide(API, { authMe: async () => (authToken() ? { ok: true, user: user(2) } : { ok: false }) });
  await send('authLoginForm', 'a', 'b');
  storeToken(null);
  tell();
  expect([isShown(), state.currentAuthUser]).toEqual([true, null]);
  storeToken('theirs');
  tell();
  await vi.waitFor(() => expect([isShown(), state.currentAuthUser?.id]).toEqual([false, 2]));
  // The answer to the question from before comes when they have gone again.
  tell();
  storeToken(null);
  tell();
  // Lets the pending answers settle first. The one asked for with 'theirs' finds another token in
  // place and is dropped, so user 2 doesn't come back.
  await new Promise((resolve) => setTimeout(resolve));
  expect([isShown(), state.currentAuthUser]).toEqual([true, null]);
});

it('ignores a late answer about the stored token once somebody has signed in', async () => {
  let answer = (_: { ok: boolean; user?: AuthUser }) => {};
  provide(API, { authMe: () => new Promise((resolve) => (answer = resolve)) });
  const check = checkAuthOnLoad();
  await send('authLoginForm', 'a', 'b');
  // Without a status this reply means that nobody is signed in. It would bring back the gate, were
  // it not that a user who has really signed in closes the question.
  answer({ ok: false });
  await check;
  expect([isShown(), state.currentAuthUser?.id]).toEqual([false, 1]);
});

describe('without an answer who is signed in', () => {
  const outage = new RequestFailed('offline');
  // Looked up at each request, so a test can change the server's answer between two polls.
  let me: () => Promise<{ ok: boolean; user?: AuthUser; httpStatus?: number }>;

  beforeEach(() => {
    vi.useFakeTimers();
    startSidebar();
    provide(API, { authMe: () => me() });
    // With a token stored, a definite no counts as an expired sign-in and says so; without one the
    // gate would appear with an empty status line.
    storeToken('abc');
  });
  afterEach(() => void vi.useRealTimers());

  it('shows the page to whom the device remembers, and asks until the server knows better', async () => {
    // Setting the user and then null leaves nobody signed in, but user 7 remembered by the device.
    setAuthUser(user(7));
    setAuthUser(null);
    me = () => Promise.reject(outage);
    await checkAuthOnLoad();
    expect([isShown(), state.currentAuthUser?.id, document.querySelector('#outageMark') !== null]).toEqual([
      false,
      7,
      true,
    ]);
    // Unlike a failed request, a 401 is a definite answer. The next poll, 5000 ms later, therefore
    // ends the assumption, removes the mark and signs the user out.
    me = async () => ({ ok: false, httpStatus: 401 });
    await vi.advanceTimersByTimeAsync(5000);
    expect([isShown(), state.currentAuthUser, status(), document.querySelector('#outageMark')]).toEqual([
      true,
      null,
      'Deine Anmeldung ist abgelaufen. Bitte melde dich neu an.',
      null,
    ]);
  });

  it('prepares the page for whom the device remembers, and shows it when the server agrees', async () => {
    setAuthUser(user(7));
    setAuthUser(null);
    const show = vi.spyOn(page, 'hideAuthGate');
    me = async () => ({ ok: true, user: user(7) });
    const check = checkAuthOnLoad();
    foreseeUser();
    // Foreseeing hides the gate directly and leaves out page.hideAuthGate, so the home view isn't
    // loaded until the server has agreed.
    expect([isShown(), state.currentAuthUser?.id, show.mock.calls.length]).toEqual([false, 7, 0]);
    await check;
    expect(show).toHaveBeenCalledOnce();

    me = async () => ({ ok: false });
    // Needed because foreseeUser does nothing while a user is set.
    setAuthUser(null);
    const next = checkAuthOnLoad();
    foreseeUser();
    await next;
    expect([isShown(), state.currentAuthUser]).toEqual([true, null]);
  });

  it('waits only a moment for a slow server', async () => {
    setAuthUser(user(7));
    setAuthUser(null);
    me = () => new Promise((resolve) => setTimeout(resolve, 3000, { ok: true, user: user(7) }));
    const check = checkAuthOnLoad();
    // The answer would take 3000 ms, but after 1000 ms the page goes by the remembered user and
    // the promise completes.
    await vi.advanceTimersByTimeAsync(1000);
    await check;
    expect([isShown(), state.currentAuthUser?.id]).toEqual([false, 7]);
  });

  it('says what is wrong where the device remembers nobody, and goes on when the server answers', async () => {
    // A 502 counts as no answer, like a failed request, so the stored token is kept and the
    // question is asked again.
    me = async () => ({ ok: false, httpStatus: 502 });
    await checkAuthOnLoad();
    expect([isShown(), status()]).toEqual([true, 'Server nicht erreichbar – Kavoron versucht es weiter.']);
    me = async () => ({ ok: true, user: user(8) });
    await vi.advanceTimersByTimeAsync(5000);
    expect([isShown(), state.currentAuthUser?.id]).toEqual([false, 8]);
  });
});

it('asks once for all refused polls whether the sign-in still counts', async () => {
  await send('authLoginForm', 'a', 'b');
  storeToken('abc');
  const authMe = vi.fn(async () => ({ ok: true, user: user(1) }));
  provide(API, { authMe });
  // The first call notes the token before it waits for the server, so the other two return at
  // once. The token must equal the stored one, or none of them would ask.
  for (const _ of [1, 2, 3]) tellRefusedToken('abc');
  await vi.waitFor(() => expect(authMe).toHaveBeenCalledOnce());
  expect([isShown(), state.currentAuthUser?.id]).toEqual([false, 1]);
});
