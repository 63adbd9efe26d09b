/** What the two-factor card shows at each of its steps. */
import { t, tf } from '../../core/text';
import { html, type Markup, withBold } from '../../ui/markup/markup';
import { codeField } from './code-field';
import type { Method } from './two-factor-requests';

/**
 * The card draws from a `Partial` of this, so fields may be missing and the functions below fill
 * in: `methods` falls back to mail alone, `sessions` to 1, `trusted_devices` to 0. A new field
 * needs such a fallback too.
 */
export interface Status {
  enabled: boolean;
  method: Method;
  /** What the server offers; older ones don't say it, and know only mail. */
  methods: readonly Method[];
  email: string;
  phone: string;
  trusted_devices: number;
  this_device_trusted: boolean;
  sessions: number;
}

/** What an authenticator app needs; it stands on the card until that is set up, and nowhere else. */
export interface AuthenticatorKey {
  uri: string;
  secret: string;
  /** The secret in groups, for reading. */
  pretty: string;
}

/** Null is the overview; `wa1` asks for a number, `wa2` for its code. */
export type View = 'choose' | 'totp' | 'wa1' | 'wa2' | 'on' | 'off' | null;

/**
 * The whole input of `bodyOf`: the same state gives the same markup, and nothing is remembered
 * between two drawings.
 */
export interface CardState {
  /** Null while the card is hidden. */
  s: Partial<Status> | null;
  mode: View;
  totp: Partial<AuthenticatorKey> | null;
  /** The number that was last typed. */
  phone: string;
  waTo: string;
  /** An account with an app is being switched off by a mailed code. */
  offMail: boolean;
}

export const MNAME: Readonly<Record<Method, string>> = {
  totp: 'Authenticator-App',
  whatsapp: 'WhatsApp',
  email: 'E-Mail',
};
/**
 * An undefined method, or a string that the server sends and `Method` doesn't know, is named as
 * mail. `MNAME[method]` alone would give undefined there.
 */
export const methodName = (method: Method | undefined) =>
  method === 'totp' || method === 'whatsapp' ? MNAME[method] : MNAME.email;

const data = (value: string | number | undefined) => html`<b class="no-i18n">${value}</b>`;
const button = (action: string, text: string, look = '') =>
  html`<button type="button" class="btn small ${look}" data-click="${action}">${text}</button>`;
const cancel = button('cancel', 'Abbrechen', 'quiet');

/**
 * The action name is built from the method, giving `m-totp`, `m-whatsapp` and `m-email`. Renaming
 * a `Method` therefore changes the names that the click handler has to know.
 */
const methodButton = (method: Method, emoji: string, title: Markup, text: Markup) =>
  html`<button type="button" class="tf-method" data-click="m-${method}">
    <span aria-hidden="true">${emoji}</span><span><b>${title}</b><small>${text}</small></span>
  </button>`;

/**
 * Shared by the overview of an account without a second factor and by the `choose` step. A method
 * that isn't offered puts `false` into the template in place of its button.
 */
function methodButtons({ methods, email }: Partial<Status>): Markup {
  const offered = methods ?? ['email'];
  return html`<div class="tf-methods">
    ${
      offered.includes('totp') &&
      methodButton(
        'totp',
        '📱',
        html`Authenticator-App <span class="badge accent">empfohlen</span>`,
        html`Google Authenticator, Authy, Microsoft … per QR-Code – geht auch offline`,
      )
    }
    ${offered.includes('whatsapp') && methodButton('whatsapp', '💬', html`Per WhatsApp`, html`Code kommt als WhatsApp-Nachricht aufs Handy`)}
    ${offered.includes('email') && methodButton('email', '✉️', html`Per E-Mail`, html`Code an <span class="no-i18n">${email}</span>`)}
  </div>`;
}

/**
 * `sessions` counts this device as well, so 3 sessions read as "(2)" others. With one session, or
 * when the number is missing, the result is `false` and there is no button.
 */
function othersButton({ sessions = 1 }: Partial<Status>): Markup | false {
  return (
    sessions > 1 && button('others', tf('Alle anderen Geräte abmelden ({0})', sessions - 1), 'secondary')
  );
}

/**
 * Gives the end of the sentence "… zusätzlich einen Code" in the overview, so each text has to fit
 * there grammatically. Like `methodName`, it takes an unknown method for mail.
 */
function way({ method, phone, email }: Partial<Status>): Markup {
  if (method === 'totp') return withBold(t('aus deiner <b>Authenticator-App</b>'));
  return method === 'whatsapp'
    ? withBold(tf('per <b>WhatsApp</b> an <b>{0}</b>', phone ?? ''))
    : withBold(tf('an <b>{0}</b>', email ?? ''));
}

/**
 * Two different cards: without a second factor it offers the methods directly, with one it
 * describes the present way and offers to change or end it. The button for forgetting trusted
 * devices needs at least one of them, while the one for other devices appears in both cards.
 */
function overview(status: Partial<Status>): Markup {
  const { trusted_devices: devices = 0, this_device_trusted: isTrusted, sessions = 1 } = status;
  if (!status.enabled)
    return html`<p>Schützt dein Konto, auch wenn jemand dein Passwort kennt: beim Anmelden auf einem neuen Gerät kommt zusätzlich ein 6-stelliger Code dazu.</p>
      ${methodButtons(status)}
      <div class="tf-buttons">${othersButton(status)}</div>`;
  return html`<p>Neue Geräte brauchen beim Anmelden zusätzlich einen Code <span class="no-i18n">${way(status)}</span>. Klappt das mal nicht, geht beim Anmelden immer „Stattdessen per E-Mail“. Vertraute Geräte: ${data(devices)}${isTrusted && html` <span>(dieses eingeschlossen)</span>`}. <span>Angemeldete Geräte</span>: ${data(sessions)}.</p>
    <div class="tf-buttons">
      ${button('choose', 'Methode ändern', 'secondary')}
      ${button('off', 'Ausschalten', 'secondary')}
      ${devices > 0 && button('forget', 'Vertraute Geräte vergessen', 'secondary')}
      ${othersButton(status)}
    </div>`;
}

/** A field with the button that Enter presses too. */
const form = (action: string, field: Markup, text: string, more?: Markup) =>
  html`<form class="tf-buttons" data-submit="${action}" novalidate>${field}<button class="btn small">${text}</button>${cancel}${more}</form>`;
/**
 * The field has the same id, `tfCode`, in each step that asks for a code. That works because
 * `bodyOf` draws a single step at a time; two of these forms on one card would share the id.
 */
const codeStep = (action: string, text: string, more?: Markup) =>
  form(action, codeField('tfCode'), text, more);

function authenticatorStep({ uri = '', pretty }: Partial<AuthenticatorKey>): Markup {
  // The desktop program opens no other programs' addresses, and has no such app beside it.
  const opensApps = !window.DesktopBridge && /^otpauth:\/\//i.test(uri);
  return html`<div class="tf-setup">
      <div class="tf-qr" id="tfQr">Lädt …</div>
      <ol>
        <li>Öffne deine Authenticator-App (Google Authenticator, Microsoft Authenticator, Authy, 2FAS …).</li>
        <li>
          Tippe auf + und scanne den QR-Code. Am Handy selbst: ${opensApps ? html`<a href="${uri}">in der App öffnen</a>` : html`<span>in der App öffnen</span>`} oder den Schlüssel eintippen:
          <button type="button" class="tf-key no-i18n" data-click="copykey" title="${t('Kopieren')}">${pretty || '…'}</button>
        </li>
        <li>Gib den 6-stelligen Code ein, den die App jetzt für „Kavoron“ zeigt.</li>
      </ol>
    </div>
    ${codeStep('totp-ok', 'Einschalten')}`;
}

/** The card's body at the step that the user has come to. */
export function bodyOf({ s: status, mode, totp, phone, waTo, offMail }: CardState): Markup {
  // A null status means a hidden card, so the body is empty whatever `mode` says. The steps below
  // can then read `status` without a check.
  if (!status) return html``;
  switch (mode) {
    case 'choose':
      return html`<p>${
        status.enabled
          ? 'Neue Methode wählen – die alte gilt, bis die neue fertig eingerichtet ist.'
          : 'Wie willst du beim Anmelden bestätigen?'
      }</p>${methodButtons(status)}<div class="tf-buttons">${cancel}</div>`;
    // The step may be drawn before the key is there: null becomes an empty object, and
    // `authenticatorStep` shows its placeholders.
    case 'totp':
      return authenticatorStep(totp ?? {});
    // `phone` fills the field again, so that a redraw, or a way back from `wa2`, doesn't lose what
    // was typed.
    case 'wa1':
      return html`<p>Handynummer, auf der WhatsApp läuft. Wir schicken einen Code zum Bestätigen.</p>
        ${form(
          'wa-send',
          html`<input type="tel" class="field tf-phone" id="tfPhone" autocomplete="tel" placeholder="0151 12345678" aria-label="Handynummer" value="${phone}" />`,
          'Code senden',
        )}`;
    // "Neu senden" uses the action `wa-send` of the step before, but `tfPhone` isn't on the card
    // now. Whoever handles it can't count on that field and needs the number from the state.
    case 'wa2':
      return html`<p>Code per WhatsApp an ${data(waTo)} gesendet – hier eingeben.</p>
        ${codeStep('wa-ok', 'Einschalten', button('wa-send', 'Neu senden', 'quiet'))}`;
    // `on` and `off` both submit `confirm`; only `mode` tells the handler which of the two is
    // meant.
    case 'on':
      return codeStep('confirm', 'Einschalten');
    // The hint about the app, with its link to a mailed code, is for accounts with an app. Once
    // `offMail` is set it goes away and the bare code field stays.
    case 'off':
      return html`${
        status.method === 'totp' &&
        !offMail &&
        html`<p>Zum Ausschalten den aktuellen Code aus deiner Authenticator-App eingeben. <button type="button" class="tf-link" data-click="offmail">Code lieber per E-Mail</button></p>`
      }${codeStep('confirm', 'Ausschalten')}`;
    default:
      return overview(status);
  }
}
