/** Finds out who is signed in. As long as the server doesn't say, the page goes by what the device remembers. */

import { API, page, state } from '../../core/page';
import { type Poll, startPoll } from '../../core/poll';
import {
  type AuthUser,
  authToken,
  onRefusedToken,
  onTokenChange,
  rememberedUser,
  setAuthUser,
  storeToken,
} from '../../core/session';
import { t } from '../../core/text';
import { IS_MAIN_WINDOW } from '../../core/windows';
import { closeAllPagePanels } from '../../ui/overlays/panels';
import { hideGate, setAuthStatus, showAuthGate } from './gate';
import { markOutage, OUTAGE } from './outage-mark';

const ASK_AGAIN = 5000;
/** After this time a slow server no longer keeps the user from the music that the device holds. */
const PATIENCE = 1000;

/** Undefined when the server doesn't say it. */
async function askWho(): Promise<AuthUser | null | undefined> {
  const reply = await API.authMe().catch(() => undefined);
  const { ok = false, httpStatus = 0, user } = reply ?? {};
  if (ok) return user ?? null;
  return !reply || httpStatus === 429 || httpStatus >= 500 ? undefined : null;
}

/** Whether the user who is signed in was only remembered so far, and whether the page shows all the same. */
let isAssumed = false;
let isShown = false;
let unmarkOutage: (() => void) | undefined;

/** Has the page take shape for whom the device remembers, while nobody sees it and the server is still asked. */
export function foreseeUser(): void {
  const user = state.currentAuthUser ? undefined : rememberedUser();
  if (!user) return;
  isAssumed = true;
  setAuthUser(user);
  hideGate();
}

function assume(): boolean {
  foreseeUser();
  if (!state.currentAuthUser) return false;
  if (!isShown) {
    isShown = true;
    page.hideAuthGate();
  }
  return true;
}

let asking: Poll | undefined;

/** Completes when the page needn't wait any longer; the question stays until it is answered. */
export function checkAuthOnLoad(): Promise<void> {
  asking?.stop();
  const token = authToken();
  // Somebody may have signed in or out while a slow server was still answering.
  const isOpen = () => token === authToken() && (!state.currentAuthUser || isAssumed);

  let poll: Poll | undefined;
  let isTold = false;

  async function ask(): Promise<void> {
    const user = await askWho();
    if (!isOpen()) poll?.stop();
    else if (user !== undefined) {
      poll?.stop();
      take(user);
    } else if (assume()) unmarkOutage ??= markOutage(() => poll?.now());
    else if (!isTold) {
      isTold = true;
      showAuthGate();
      setAuthStatus(t(OUTAGE), 'error');
    }
  }

  return new Promise((goOn) => {
    poll = asking = startPoll(() => ask().finally(goOn), { every: ASK_AGAIN });
    setTimeout(() => {
      if (isOpen() && assume()) goOn();
    }, PATIENCE);
  });
}

/** The server has spoken, or the user is gone. */
function endAssuming(): void {
  isAssumed = isShown = false;
  unmarkOutage?.();
  unmarkOutage = undefined;
}

function take(user: AuthUser | null): void {
  endAssuming();
  if (user) {
    setAuthUser(user);
    page.hideAuthGate();
  } else if (authToken()) expire();
  else showAuthGate();
}

export function leave(): void {
  endAssuming();
  setAuthUser(null);
  closeAllPagePanels();
  showAuthGate();
}

function expire(): void {
  storeToken(null);
  leave();
  setAuthStatus(t('Deine Anmeldung ist abgelaufen. Bitte melde dich neu an.'), 'error');
}

/** For how long the server's word that the sign-in is valid counts. */
const TRUST = 60_000;
let checked = '';

/** A refusal may be about something else: the server is asked, once for all the polls that are refused. */
async function checkToken(token: string): Promise<void> {
  if (!state.currentAuthUser || isAssumed || token !== authToken() || token === checked) return;
  checked = token;
  const user = await askWho();
  setTimeout(
    () => {
      checked = '';
    },
    user ? TRUST : ASK_AGAIN,
  );
  if (user === null && state.currentAuthUser && token === authToken()) expire();
}

/** Nothing more is asked for the user whose token is gone until it is clear who is there now. */
function followOtherWindow(): void {
  leave();
  void checkAuthOnLoad();
}

export function startSignInCheck(): void {
  onTokenChange(followOtherWindow);
  if (IS_MAIN_WINDOW) onRefusedToken((token) => void checkToken(token));
}
