/** Signing in and out, registering, and asking for a new password. */

import { haptic } from '../../core/haptic';
import { API, page, provide, state } from '../../core/page';
import { type ReplyRecord, RequestFailed } from '../../core/request';
import { setAuthUser } from '../../core/session';
import { startLoaded, whenLoaded } from '../../core/started';
import { t } from '../../core/text';
import { IS_MAIN_WINDOW } from '../../core/windows';
import { loadHomeRecent } from '../../music/home/heard-shelves';
import { loadHomePlaylists } from '../../music/home/playlist-shelf';
import { loadHomeRecentRadio } from '../../music/home/recent-stations';
import { byId } from '../../ui/markup/elements';
import { drawGate, emptyAuthForms, hideGate, setAuthStatus } from './gate';
import { leave, startSignInCheck } from './sign-in-check';

declare module '../../core/page' {
  interface PageOperations {
    /** Shows the page and its home view to the user who has signed in. */
    hideAuthGate(): void;
    logoutUser(): Promise<void>;
  }
}

const OUTAGE = 'Server nicht erreichbar. Bitte versuch es gleich nochmal.';

/** Whoever reads that the sign-in failed looks for a mistake of their own: a server in trouble isn't one. */
const whyNot = ({ error, httpStatus = 0 }: ReplyRecord, otherwise: string) =>
  error || t(httpStatus >= 500 ? OUTAGE : otherwise);

const typed = (id: string) => byId(id, HTMLInputElement).value;

/** The first field in which nothing was typed, of these ids with what they hold. */
function firstEmpty(fields: Record<string, string>): HTMLElement | undefined {
  const empty = Object.entries(fields).find(([, text]) => !text);
  return empty && byId(empty[0]);
}

function updateSidebarAccount(): void {
  const account = document.getElementById('sidebarAccount');
  if (account) account.textContent = state.currentAuthUser?.name ?? '–';
}

function hideAuthGate(): void {
  hideGate();
  emptyAuthForms();
  updateSidebarAccount();
  // The small windows sign in too, and have no home view.
  if (IS_MAIN_WINDOW) whenLoaded(loadHome);
}

function loadHome(): void {
  void page.loadHomeRecommendations?.();
  void loadHomeRecent();
  loadHomeRecentRadio();
  void page.loadHomeMore?.();
  void loadHomePlaylists();
}

async function submitLogin(): Promise<void> {
  const email = typed('authLoginEmail').trim();
  const password = typed('authLoginPassword');
  const empty = firstEmpty({ authLoginEmail: email, authLoginPassword: password });
  if (empty) return setAuthStatus(t('Bitte E-Mail und Passwort eingeben'), 'error', empty);
  setAuthStatus(t('Melde an...'));
  const reply = await API.authLogin(email, password);
  const { ok, user, httpStatus } = reply;
  if (!ok || !user) {
    const field = httpStatus === 401 ? byId('authLoginPassword') : undefined;
    return setAuthStatus(whyNot(reply, 'Anmeldung fehlgeschlagen'), 'error', field);
  }
  setAuthUser(user);
  haptic();
  // The question who is signed in may still be open on a slow server.
  startLoaded();
  page.hideAuthGate();
}

async function submitRegister(): Promise<void> {
  const name = typed('authRegName').trim();
  const email = typed('authRegEmail').trim();
  const password = typed('authRegPassword');
  const empty = firstEmpty({ authRegName: name, authRegEmail: email, authRegPassword: password });
  if (empty) return setAuthStatus(t('Bitte alle Felder ausfüllen'), 'error', empty);
  setAuthStatus(t('Registriere...'));
  const reply = await API.authRegister(name, email, password);
  if (!reply.ok) {
    // Somebody has this address already.
    const field = reply.httpStatus === 409 ? byId('authRegEmail') : undefined;
    return setAuthStatus(whyNot(reply, 'Registrierung fehlgeschlagen'), 'error', field);
  }
  page.switchAuthForm('login');
  setAuthStatus(
    t('Fast fertig! Bitte bestätige deine E-Mail (Link im Postfach), dann hier anmelden.'),
    'good',
  );
}

async function submitForgotPassword(): Promise<void> {
  const email = typed('authForgotEmail').trim();
  if (!email) return setAuthStatus(t('Bitte E-Mail eingeben'), 'error', byId('authForgotEmail'));
  setAuthStatus(t('Sende Link...'));
  const reply = await API.authForgotPassword(email);
  if (!reply.ok) return setAuthStatus(whyNot(reply, 'Fehler'), 'error');
  setAuthStatus(
    t(
      'Falls diese E-Mail registriert ist, wurde ein Link zum Zurücksetzen verschickt — bitte Postfach prüfen.',
    ),
    'good',
  );
}

async function logoutUser(): Promise<void> {
  await API.authLogout();
  leave();
}

/** What is typed stays for another try. */
const orSayOutage = (send: () => Promise<void>) => async () => {
  try {
    await send();
  } catch (failure) {
    if (!(failure instanceof RequestFailed)) throw failure;
    setAuthStatus(t(OUTAGE), 'error');
  }
};

provide(page, { hideAuthGate, logoutUser });

export function startSignIn(): void {
  drawGate({
    login: orSayOutage(submitLogin),
    register: orSayOutage(submitRegister),
    forgot: orSayOutage(submitForgotPassword),
  });
  startSignInCheck();
}
