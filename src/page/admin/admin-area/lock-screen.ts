/** What an administrator sees before the area is unlocked: how the code comes, and the field for it. */
import { assign } from '../../../shared/assign';
import { codeField, emptyCode, keepDigits } from '../../account/two-factor/code-field';
import { page } from '../../core/page';
import { onSignInChange, perUser } from '../../core/session';
import { t, tf } from '../../core/text';
import { handleActions } from '../../ui/markup/actions';
import { lockIcon } from '../../ui/markup/icons';
import { create, html, type Markup, withBold } from '../../ui/markup/markup';
import { redraw } from '../../ui/markup/redraw';
import { type AdminStatus, adminStatus, api, checkAdmin, keepSession } from '../administrators/admin-session';
import { button } from './admin-parts';

interface CodeReply {
  already_sent: boolean;
  method: string;
  mail_ok: boolean;
  sent_to: string;
}

interface LockScreen {
  element: HTMLElement;
  /** To be called when the status has changed. */
  draw(): void;
}

export function createLockScreen(): LockScreen {
  const asked = perUser(() => ({
    /** What was said of the code that was sent. */
    codeSent: null as string | null,
    viaMail: false,
    busy: false,
  }));

  const element = create(html`<section class="card stack adm-lock"></section>`);
  const form = create(html`<form class="stack" data-submit="verify" novalidate></form>`);
  const message = create(html`<p class="hint adm-msg" id="admMsg" role="status"></p>`);
  element.append(create(html`<h3>${lockIcon} ${t('Admin-Bereich gesperrt')}</h3>`), form, message);

  function say(text: string, isError = false): void {
    message.textContent = text;
    message.classList.toggle('error', isError);
  }

  onSignInChange(() => say(''));

  const enter = (...others: (Markup | false)[]): Markup => html`
    ${codeField('admCode')}
    <div class="line wrap"><button class="btn">${t('Entsperren')}</button>${others.filter((one) => one !== false)}</div>`;

  function formOf({ method, email }: AdminStatus): Markup {
    const { codeSent, viaMail } = asked();
    const byMail = button('codemail', 'Stattdessen per E-Mail');
    if (method === 'totp' && !viaMail) {
      return html`<p>${withBold(t('Gib den 6-stelligen Code aus deiner <b>Authenticator-App</b> ein (Google Authenticator, Authy …). Der Bereich bleibt danach 8 Stunden offen – nur auf diesem Gerät.'))}</p>
        ${enter(byMail)}`;
    }
    const byPhone = method === 'whatsapp' && !viaMail;
    const target = byPhone
      ? withBold(t('per <b>WhatsApp</b>'))
      : withBold(tf('an <b>{0}</b>', email || t('deine E-Mail')));
    return html`<p>${t('Zum Entsperren schicken wir einen 6-stelligen Code')} ${target}. ${t('Der Bereich bleibt danach 8 Stunden offen – nur auf diesem Gerät.')}</p>
      ${
        codeSent === null
          ? html`<div><button type="button" class="btn" data-click="code">${t(byPhone ? 'Code per WhatsApp senden' : 'Code per E-Mail senden')}</button></div>`
          : enter(button('code', 'Neuen Code senden'), byPhone && byMail)
      }`;
  }

  function draw(): void {
    const status = adminStatus();
    if (!status) return;
    redraw(form, formOf(status));
    const field = form.querySelector('input');
    if (field && element.checkVisibility()) field.focus({ preventScroll: true });
  }

  async function once(work: () => Promise<void>): Promise<void> {
    const mine = asked();
    if (mine.busy) return;
    mine.busy = true;
    await work().finally(() => (mine.busy = false));
  }

  const sendCode = (byMail = false) =>
    once(async () => {
      say(t('Sende Code …'));
      const mine = asked();
      mine.viaMail ||= byMail;
      const json = mine.viaMail ? { via: 'email' } : {};
      const reply = await api<CodeReply>('/api/adminx/code', { json });
      if (mine !== asked()) return;
      const { ok, error, method, mail_ok: isSent, sent_to: to = '' } = reply;
      if (!ok && !reply.already_sent) {
        say(error || t('Fehler'), true);
        return;
      }
      if (!ok) mine.codeSent = error ?? '';
      else if (method === 'totp') mine.codeSent = null;
      else if (!isSent) mine.codeSent = t('Mail ging nicht raus – der Code steht im Server-Fenster.');
      else if (method === 'whatsapp')
        mine.codeSent = tf('Code per WhatsApp an {0} gesendet (10 Minuten gültig).', to);
      else mine.codeSent = tf('Code an {0} gesendet (10 Minuten gültig).', to);
      say(mine.codeSent ?? '');
      draw();
    });

  async function verify(): Promise<void> {
    const field = form.querySelector('input');
    if (!field) return;
    if (!keepDigits(field)) {
      say(t('Bitte den 6-stelligen Code eingeben.'), true);
      return;
    }
    await once(async () => {
      const mine = asked();
      const json = { code: field.value };
      const {
        ok,
        error,
        admin_session: session,
      } = await api<{ admin_session: string }>('/api/adminx/verify', { json });
      if (mine !== asked()) return;
      if (!ok || !session) {
        say(error || t('Falscher Code'), true);
        emptyCode(field);
        return;
      }
      keepSession(session);
      assign(mine, { codeSent: null, viaMail: false });
      say('');
      page.showToast(t('Admin-Bereich entsperrt'));
      await checkAdmin();
    });
  }

  handleActions(element, {
    verify: ({ event }) => {
      event.preventDefault();
      void verify();
    },
    code: ({ element: field }) => {
      if (!(field instanceof HTMLInputElement)) void sendCode();
      else if (keepDigits(field)) void verify();
    },
    codemail: () => void sendCode(true),
  });
  return { element, draw };
}
