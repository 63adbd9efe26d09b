/** Links the server once with the user's Amazon account, so that it can steer the Echos; the account's card leads here. */
import { page } from '../../core/page';
import { requestQuietly } from '../../core/request';
import { t, tf } from '../../core/text';
import { addCard } from '../../frame/settings/settings-pages';
import { handleActions, once } from '../../ui/markup/actions';
import { html, type Markup } from '../../ui/markup/markup';
import { redraw } from '../../ui/markup/redraw';
import { connect, onConnectChange, tellConnectChange } from './connect-state';
import { NO_ANSWER } from './echo/echo-actions';
import { askEchos } from './echo/echo-poll';
import { echos } from './echo/echo-state';
import { detach } from './steering';

interface LinkReply {
  /** Amazon's page for the program's own window, and for a browser. */
  login_url: string;
  url: string;
  /** By which the server knows the link when it is finished. */
  nonce: string;
}

const UNKNOWN = 'Server kennt die Amazon-Verbindung noch nicht';

const ask = <Fields>(what: string, json: object) =>
  requestQuietly<Fields>(`/api/alexa/amazon/${what}`, { json }, t(NO_ANSWER));

function say(message: string): void {
  echos().message = message && t(message);
  tellConnectChange();
}

/** Its buttons are drawn anew meanwhile, so that they don't know of a first press. */
export async function amazonConnect(): Promise<void> {
  const mine = echos();
  if (mine.isLinking) return;
  mine.isLinking = true;
  tellConnectChange();
  try {
    await link(mine);
  } finally {
    mine.isLinking = false;
    tellConnectChange();
  }
}

async function link(mine: ReturnType<typeof echos>): Promise<void> {
  const { ok, error, login_url: login, url, nonce } = await ask<LinkReply>('link', {});
  if (mine !== echos()) return;
  if (!ok) {
    page.showToast(error ?? t(UNKNOWN));
    return;
  }
  const bridge = window.DesktopBridge;
  if (!bridge || !login) {
    if (!url || !/^https?:/i.test(url)) {
      page.showToast(t(UNKNOWN));
      return;
    }
    window.open(url, '_blank', 'noopener');
    say(
      'Im Browser bei Amazon anmelden und die Schritte dort befolgen – danach erscheinen deine Echos hier.',
    );
    return;
  }
  say('Melde dich im Amazon-Fenster an …');
  const landing = await bridge.amazonLogin(login);
  // Meanwhile somebody else may have signed in here.
  if (mine !== echos()) return;
  if (!landing) {
    say('Anmeldung abgebrochen.');
    return;
  }
  say('Verbinde mit Amazon …');
  const linked = await ask<{ echos: unknown[] }>('finish', { nonce, url: landing });
  if (mine !== echos()) return;
  if (linked.unanswered) {
    say('');
    page.showToast(t(NO_ANSWER));
    return;
  }
  if (!linked.ok) {
    say(linked.error ?? 'Amazon-Verbindung fehlgeschlagen');
    return;
  }
  say('');
  const count = linked.echos?.length ?? 0;
  page.showToast(
    tf(count === 1 ? 'Amazon verbunden – {0} Echo gefunden' : 'Amazon verbunden – {0} Echos gefunden', count),
  );
  askEchos();
}

async function amazonUnlink(): Promise<void> {
  const question = t('Amazon-Verbindung trennen? Kavoron kann deine Echos dann nicht mehr steuern.');
  if (!(await page.showConfirm(question))) return;
  const { ok, error } = await ask('unlink', {});
  if (!ok) {
    page.showToast(error ?? t('Fehler'));
    return;
  }
  if (connect.controlling?.echo) detach(true);
  askEchos();
}

function contents(): Markup {
  const { status, message, isLinking } = echos();
  const { amazon_linked: isLinked, amazon_error: error, echos: list = [] } = status ?? {};
  const names = list.map(({ name }) => name).join(', ');
  const count = tf(list.length === 1 ? '{0} Echo' : '{0} Echos', list.length);
  const known = list.length > 0 ? ` – ${count}: ${names}` : '';
  return html`<h3 class="label">Alexa / Echo</h3>
    <p class="hint no-i18n">${
      isLinked
        ? `${t('Mit Amazon verbunden')}${known}. ${t('Deine Echos stehen im Geräte-Menü oben rechts.')}`
        : t(
            'Hast du einen Echo? Verbinde Kavoron einmal mit deinem Amazon-Konto – dann stehen deine Echos im Geräte-Menü und spielen, was du anklickst.',
          )
    }</p>
    ${isLinked && error && html`<p class="hint error no-i18n">${error}</p>`}
    ${message && html`<p class="hint no-i18n" role="status">${message}</p>`}
    <div>${
      isLinked && !error
        ? html`<button type="button" class="btn secondary" data-click="unlink">${t('Amazon trennen')}</button>`
        : html`<button type="button" class="btn ${isLinked && 'secondary'} ${isLinking && 'busy'}" data-click="link">${t(isLinked ? 'Amazon neu verbinden' : 'Amazon verbinden')}</button>`
    }</div>`;
}

export function startAmazonCard(): void {
  const card = addCard('account', html`<section class="card stack" id="amazonCard" hidden></section>`);
  handleActions(card, {
    link: amazonConnect,
    unlink: (call) => once(call, amazonUnlink),
  });
  onConnectChange(() => {
    card.hidden = echos().status?.amazon_linked === undefined;
    if (!card.hidden) redraw(card, contents());
  });
}
