/** The sign-in screen: it covers the page until the server says who the user is. */
import './gate.css';
import { page, provide } from '../../core/page';
import { t } from '../../core/text';
import { IS_MAIN_WINDOW } from '../../core/windows';
import { type Action, handleActions, once } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { eyeIcon, eyeOffIcon, lockIcon, mailIcon, userIcon } from '../../ui/markup/icons';
import { html, type Markup, render } from '../../ui/markup/markup';
import { type LayerOptions, openLayer } from '../../ui/overlays/layers';
import { brandMark } from './brand-mark';

export type AuthForm = 'login' | 'register' | 'forgot';

declare module '../../core/page' {
  interface PageOperations {
    /** Shows one of the sign-in screen's forms, with an empty status line. */
    switchAuthForm(which: AuthForm): void;
  }
}

const FORMS: Record<AuthForm, { id: string; title: string }> = {
  login: { id: 'authLoginForm', title: 'Anmelden' },
  register: { id: 'authRegisterForm', title: 'Registrieren' },
  forgot: { id: 'authForgotForm', title: 'Passwort vergessen' },
};

/**
 * The line under the forms; 'error' and 'good' colour it. What is wrong with one field stands beside that, which gets the
 * keyboard.
 */
export function setAuthStatus(text: string, tone: 'error' | 'good' | '' = '', field?: HTMLElement): void {
  const status = byId('authStatus');
  status.textContent = text;
  status.className = `hint ${tone}`;
  status.classList.toggle('at-field', field !== undefined);
  for (const former of byId('authGate').querySelectorAll('[aria-invalid]')) {
    former.removeAttribute('aria-invalid');
    former.removeAttribute('aria-describedby');
  }
  if (!field) return;
  field.setAttribute('aria-invalid', 'true');
  field.setAttribute('aria-describedby', status.id);
  field.focus();
}

function switchAuthForm(which: AuthForm): void {
  for (const { id } of Object.values(FORMS)) byId(id).hidden = id !== FORMS[which].id;
  byId('authTitle').textContent = t(FORMS[which].title);
  setAuthStatus('');
  const form = byId(FORMS[which].id);
  if (!form.contains(document.activeElement)) form.querySelector('input')?.focus();
}
provide(page, { switchAuthForm });

let leaveLayer = () => {};

function coverPage(options: LayerOptions = {}): void {
  leaveLayer();
  if (IS_MAIN_WINDOW) leaveLayer = openLayer(null, { level: 'signIn', blocksPage: true, ...options });
}

export function showAuthGate(which: AuthForm = 'login'): void {
  const gate = byId('authGate');
  gate.classList.remove('hidden');
  coverPage({ element: gate });
  page.switchAuthForm(which);
}

export function hideGate(): void {
  byId('authGate').classList.add('hidden');
  leaveLayer();
}

/** What somebody has typed is nobody else's to find. */
export function emptyAuthForms(): void {
  for (const { id } of Object.values(FORMS)) byId(id, HTMLFormElement).reset();
}

// Not of the type "email", which would rewrite what was typed.
const EMAIL = html`inputmode="email" autocapitalize="none" spellcheck="false"`;

function field(id: string, icon: Markup, hint: string, attributes: Markup): Markup {
  return html`<div class="search">${icon}<input id="${id}" placeholder="${hint}" ${attributes} /></div>`;
}

function passwordField(id: string, hint: string, use: 'current-password' | 'new-password'): Markup {
  return html`<div class="search">
    ${lockIcon}<input type="password" id="${id}" name="password" placeholder="${hint}" autocomplete="${use}" />
    <button type="button" class="icon-btn small" data-click="reveal" title="Passwort zeigen">${eyeIcon}</button>
  </div>`;
}

const reveal: Action = ({ element }) => {
  const password = element.parentElement?.querySelector('input');
  if (!password) return;
  const isMasked = password.type === 'password';
  password.type = isMasked ? 'text' : 'password';
  element.title = t(isMasked ? 'Passwort verbergen' : 'Passwort zeigen');
  render(element, isMasked ? eyeOffIcon : eyeIcon);
};

/** Sends a form, and shows on its button that the answer is awaited. */
function sending(send: () => Promise<void>): Action {
  return ({ event, element }) => {
    event.preventDefault();
    // The Enter key would send it twice, and the second refusal hide that the first one went well.
    void once({ element: element.querySelector<HTMLElement>('.btn') ?? element }, send);
  };
}

/** What the forms' buttons do. */
export interface Senders {
  login(): Promise<void>;
  register(): Promise<void>;
  forgot(): Promise<void>;
}

export function drawGate(send: Senders): void {
  const gate = byId('authGate');
  render(
    gate,
    html`<div class="auth-box">
      ${brandMark}
      <h1 id="authTitle">Anmelden</h1>
      <form id="authLoginForm" data-submit="login" novalidate>
        ${field('authLoginEmail', mailIcon, 'E-Mail', html`name="email" autocomplete="username" ${EMAIL}`)}
        ${passwordField('authLoginPassword', 'Passwort', 'current-password')}
        <button class="btn large">Anmelden</button>
        <button type="button" class="btn quiet small" data-click="switch forgot">Passwort vergessen?</button>
        <button type="button" class="btn quiet small" data-click="switch register">Noch keinen Account? Registrieren</button>
      </form>
      <form id="authRegisterForm" data-submit="register" novalidate hidden>
        ${field('authRegName', userIcon, 'Name', html`name="name" autocomplete="name"`)}
        ${field('authRegEmail', mailIcon, 'E-Mail', html`name="email" autocomplete="email" ${EMAIL}`)}
        ${passwordField('authRegPassword', 'Passwort (min. 6 Zeichen)', 'new-password')}
        <button class="btn large">Registrieren</button>
        <button type="button" class="btn quiet small" data-click="switch login">Schon einen Account? Anmelden</button>
      </form>
      <form id="authForgotForm" data-submit="forgot" novalidate hidden>
        ${field('authForgotEmail', mailIcon, 'E-Mail', html`name="email" autocomplete="email" ${EMAIL}`)}
        <button class="btn large">Link zum Zurücksetzen senden</button>
        <button type="button" class="btn quiet small" data-click="switch login">Zurück zum Login</button>
      </form>
      <p class="hint" id="authStatus" role="status"></p>
    </div>`,
  );
  handleActions(gate, {
    login: sending(send.login),
    register: sending(send.register),
    forgot: sending(send.forgot),
    reveal,
    switch: ({ argument }) => {
      if (argument === 'login' || argument === 'register' || argument === 'forgot')
        page.switchAuthForm(argument);
    },
  });
  gate.addEventListener('input', ({ target }) => {
    if (target instanceof Element && target.hasAttribute('aria-invalid')) setAuthStatus('');
  });
  // Without the keyboard as long as the form may not be needed: that would have the page laid out twice.
  coverPage();
}
