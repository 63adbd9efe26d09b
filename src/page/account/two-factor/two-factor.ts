/** The step of the sign-in that asks for a code. `API.authLogin` answers only when it is over. */
import './two-factor.css';
import { isAndroid } from '../../core/host';
import { API, page, provide, wrap } from '../../core/page';
import type { Reply, ReplyRecord } from '../../core/request';
import { type AuthUser, storeToken } from '../../core/session';
import { t, tf } from '../../core/text';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { mailIcon, phoneIcon } from '../../ui/markup/icons';
import { create, html, icon, type Markup, render, withBold } from '../../ui/markup/markup';
import { setAuthStatus } from '../sign-in/gate';
import { codeField, emptyCode, keepDigits } from './code-field';
import { devFor, setDev } from './trusted-devices';
import { type Method, post } from './two-factor-requests';

type SignInReply = Reply<{ user: AuthUser; token: string; device_token: string }>;

/** How and whereto the server has sent a code. */
interface Sending {
  method: Method;
  sent_to: string;
  /** False when the code didn't go out, whatever way it should have gone. */
  mail_ok: boolean;
}

/** A sign-in that waits for its code. */
interface Pending {
  readonly challenge: string;
  readonly email: string;
  /** A request of this step is under way; another one waits until it is answered. */
  busy: boolean;
  complete(answer: SignInReply): void;
}
/**
 * The one open code step, or null. Its identity matters as well: `ask` compares it after waiting,
 * to find out whether its answer is still wanted.
 */
let pending: Pending | null = null;

/** The user has gone elsewhere: the blank keeps the sign-in form from telling of a failure. */
const LEFT: ReplyRecord = { ok: false, error: ' ' };

const whatsappIcon = icon(
  '<path d="M12 3.5a8.5 8.5 0 0 0-7.3 12.8L3.5 20.5l4.3-1.1A8.5 8.5 0 1 0 12 3.5z"/><path d="M9.5 8c-1.5 1-.9 3.3 1 5.2s4.2 2.5 5.2 1l-1.9-1.4-1.1.8a5 5 0 0 1-2.6-2.6l.8-1.1z"/>',
);

function iconFor(method: Method | undefined): Markup {
  if (method === 'totp') return phoneIcon;
  return method === 'whatsapp' ? whatsappIcon : mailIcon;
}

/**
 * `sent_to` has no meaning for an app, so that text leaves the target out. An unknown or missing
 * method is explained as mail, which matches `iconFor`.
 */
function explain(method: Method | undefined, target: string): Markup {
  const to = html`<b class="no-i18n">${target}</b>`;
  if (method === 'totp') return html`Gib den 6-stelligen Code aus deiner <b>Authenticator-App</b> ein.`;
  return method === 'whatsapp'
    ? html`Wir haben einen 6-stelligen Code per <b>WhatsApp</b> ${withBold(tf('an <b>{0}</b>', target))} ${t('geschickt.')}`
    : html`Wir haben einen 6-stelligen Code an ${to} geschickt.`;
}

const field = () => byId('tf2Code', HTMLInputElement);

/**
 * Turns between the login form and the code form. Both ways empty the field and free the button.
 * It is also called while the step is open, after a resend, to show a changed way.
 */
function showStep(on: boolean, { method, sent_to: target }: Partial<Sending> = {}): void {
  byId('authLoginForm').hidden = on;
  byId('auth2faForm').hidden = !on;
  byId('authTitle').textContent = t(on ? 'Bestätigen' : 'Anmelden');
  field().value = '';
  // Needed here as well as in `ask`: if the step is left during a request, `ask` returns early and
  // wouldn't take the mark away.
  byId('tf2Go').classList.remove('busy');
  if (!on) return;
  render(byId('tf2Icon'), iconFor(method));
  render(
    byId('tf2Text'),
    html`<span>Dein Konto ist mit Zwei-Faktor-Anmeldung geschützt.</span> ${explain(method, target || t('deine E-Mail'))}`,
  );
  // An app makes its own codes, so there is nothing to send again. The mail button appears for an
  // app and for WhatsApp, since a step that runs by mail already has the resend button for that.
  byId('tf2Resend').hidden = method === 'totp';
  byId('tf2Mail').hidden = method !== 'totp' && method !== 'whatsapp';
  field().focus();
}

/**
 * The one way out of a step, for success, expiry and leaving alike. `pending` is emptied first, so
 * an answer still on its way no longer matches it and is dropped.
 */
function finish(answer: SignInReply): void {
  const ended = pending;
  pending = null;
  showStep(false);
  ended?.complete(answer);
}

/**
 * Counts the calls of `authLogin`. If call 2 starts while call 1 waits, call 1 finds 2 instead of
 * its own number and returns `LEFT` without storing its token.
 */
let attempts = 0;

async function authLogin(email: string, password: string): Promise<SignInReply> {
  const attempt = ++attempts;
  const reply = await post<SignInReply & Sending & { needs_2fa: boolean; challenge: string }>(
    '/api/auth/login',
    { email, password, device_token: devFor(email) || undefined },
    false,
  );
  // Of two sign-ins at once the later one counts.
  if (attempt !== attempts) return LEFT;
  // A device that the server knows gets its token at once, and no code step opens.
  if (reply.ok) storeToken(reply.token ?? null);
  const form = document.getElementById('authLoginForm');
  if (reply.ok || !reply.needs_2fa || !form) return reply;
  // The user has turned to another form meanwhile.
  if (form.hidden) return LEFT;
  // The login form was visible a moment ago, so no other step is open and `pending` isn't
  // overwritten: an open step keeps that form hidden. The promise stays unsettled until `finish`
  // calls `complete`.
  return new Promise((complete) => {
    pending = { challenge: reply.challenge ?? '', email, busy: false, complete };
    setAuthStatus(
      reply.mail_ok === false ? t('Mail ging nicht raus – bitte „Neuen Code senden“.') : '',
      'error',
    );
    showStep(true, reply);
  });
}

/** Asks for the step that is open. Undefined when it is over by the time of the answer, or was busy already. */
async function ask<Fields>(
  step: Pending,
  doing: string,
  path: string,
  body: object,
): Promise<Reply<Fields> | undefined> {
  // `busy` belongs to the step and is shared by checking and resending, so neither can overtake
  // the other. It is set before the first wait, which makes a second press in the same moment
  // harmless.
  if (step.busy) return undefined;
  step.busy = true;
  byId('tf2Go').classList.add('busy');
  setAuthStatus(t(doing));
  const reply = await post<Fields & { expired: boolean }>(
    path,
    { challenge: step.challenge, ...body },
    false,
  );
  // The step was finished or replaced during the request. Nothing is touched, as the form may
  // already belong to another sign-in.
  if (pending !== step) return undefined;
  step.busy = false;
  byId('tf2Go').classList.remove('busy');
  // An expired challenge can't be answered any more, so the whole sign-in ends with the server's
  // text and the user starts again at the password. Other failures go back to the caller, and the
  // step stays open.
  if (reply.ok || !reply.expired) return reply;
  finish({ ok: false, ...(reply.error && { error: reply.error }) });
  byId('authLoginPassword').focus();
  return undefined;
}

async function go(): Promise<void> {
  const step = pending;
  // Tested before the digits, so that a second press doesn't put an error in place of "Prüfe …".
  if (!step || step.busy) return;
  if (!keepDigits(field())) return setAuthStatus(t('Bitte den 6-stelligen Code eingeben.'), 'error', field());
  const reply = await ask<SignInReply>(step, 'Prüfe …', '/api/auth/2fa/verify', {
    code: field().value,
    remember: byId('tf2Remember', HTMLInputElement).checked,
  });
  if (!reply) return;
  if (!reply.ok) {
    emptyCode(field());
    return setAuthStatus(reply.error || t('Falscher Code'), 'error', field());
  }
  // The tokens are stored before `finish`, because that lets the caller of `authLogin` go on, and
  // it may need them right away.
  storeToken(reply.token ?? null);
  if (reply.device_token) setDev(step.email, reply.device_token);
  setAuthStatus('');
  finish(reply);
}

async function resend(via?: 'email'): Promise<void> {
  if (!pending) return;
  const reply = await ask<Sending>(pending, 'Sende Code …', '/api/auth/2fa/resend', { via });
  if (!reply) return;
  if (!reply.ok) return setAuthStatus(reply.error || t('Fehler'), 'error');
  // The answer may name another way than before, for instance mail in place of WhatsApp, so icon,
  // text and buttons are drawn anew. A half-typed code is emptied, as a new one is coming.
  showStep(true, reply);
  if (reply.mail_ok === false) {
    return setAuthStatus(t('Mail ging nicht raus – bitte später nochmal.'), 'error');
  }
  const target = reply.sent_to || t('deine E-Mail');
  setAuthStatus(
    reply.method === 'whatsapp'
      ? tf('Neuer Code per WhatsApp an {0} gesendet.', target)
      : tf('Neuer Code an {0} gesendet.', target),
    'good',
  );
}

const step = html`<form id="auth2faForm" data-submit="go" novalidate hidden>
  <span class="tf2-icon" id="tf2Icon">${mailIcon}</span>
  <p class="hint" id="tf2Text">Wir haben dir einen 6-stelligen Code geschickt.</p>
  ${codeField('tf2Code')}
  <label class="option"><input type="checkbox" class="check" id="tf2Remember" checked />Diesem Gerät 30 Tage vertrauen</label>
  <button class="btn large" id="tf2Go">Bestätigen</button>
  <div class="tf2-links">
    <button type="button" class="btn quiet small" id="tf2Resend" data-click="resend">Neuen Code senden</button>
    <button type="button" class="btn quiet small" id="tf2Mail" data-click="mail">Stattdessen per E-Mail</button>
    <button type="button" class="btn quiet small" id="tf2Back" data-click="back">Zurück</button>
  </div>
</form>`;

export function startTwoFactor(): void {
  // The Android app signs in by itself.
  if (isAndroid) return;
  provide(API, { authLogin });
  const form = create(step);
  byId('authLoginForm').after(form);
  handleActions(form, {
    // Runs while typing and sends the code once it is complete. Short of that, nothing is
    // reported, unlike with the button, where `go` shows an error.
    code: () => void (keepDigits(field()) && go()),
    go: ({ event }) => {
      event.preventDefault();
      void go();
    },
    resend: () => void resend(),
    mail: () => void resend('email'),
    // Goes through the wrapped function below, so "Zurück" ends the step in the same manner as
    // turning to any other form.
    back: () => page.switchAuthForm('login'),
  });
  // The step is finished first, because that shows the login form and sets the title "Anmelden".
  // The form that was asked for is put on top of this; in the other order, "Passwort vergessen"
  // would lose its title again.
  const beneath = wrap(page, 'switchAuthForm', (which) => {
    if (pending) finish(LEFT);
    beneath(which);
  });
}
