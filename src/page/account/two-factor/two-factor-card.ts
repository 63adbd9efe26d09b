/** The settings' card that switches the code step on and off, and sets up how the code comes. */

import { assign } from '../../../shared/assign';
import { isAndroid } from '../../core/host';
import { page, state } from '../../core/page';
import { mayWorkLater, type Reply, requestQuietly } from '../../core/request';
import { onSignInChange, perUser } from '../../core/session';
import { whenLoaded } from '../../core/started';
import { isolated, t, tf } from '../../core/text';
import { createTurns } from '../../core/turns';
import { addCard, loadWhenShown } from '../../frame/settings/settings-pages';
import { copy } from '../../ui/controls/clipboard';
import { type Action, handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { html, render } from '../../ui/markup/markup';
import { redraw } from '../../ui/markup/redraw';
import { emptyCode, keepDigits } from './code-field';
import { drawQrCode } from './qr-code';
import { setDev } from './trusted-devices';
import { type Method, post } from './two-factor-requests';
import {
  type AuthenticatorKey,
  bodyOf,
  type CardState,
  methodName,
  type Status,
  type View,
} from './two-factor-views';

/** An unfinished set-up, with its key, goes with the user. */
const st = perUser((): CardState & { request: object | null } => ({
  s: null,
  mode: null,
  totp: null,
  phone: '',
  waTo: '',
  offMail: false,
  request: null,
}));

/** The account under which this device's trust is stored. */
const curEmail = () => state.currentAuthUser?.email || st().s?.email || '';

function say(text: string, isError = false): void {
  const line = byId('tfMsg');
  line.textContent = text;
  line.classList.toggle('error', isError);
}

function renderCard(): void {
  const { s: status, request } = st();
  const card = byId('twoFactorCard');
  card.hidden = !status;
  card.ariaBusy = String(request !== null);
  byId('tfTitle').textContent = status?.enabled
    ? isolated(`${t('Code beim Anmelden:')} ${t(methodName(status.method))}`)
    : t('Zusätzlicher Code beim Anmelden');
  const badge = byId('tfState');
  badge.textContent = t(status?.enabled ? 'An' : 'Aus');
  badge.classList.toggle('good', status?.enabled === true);
  redraw(byId('tfBody'), bodyOf(st()));
}

const codeInput = () => document.querySelector<HTMLInputElement>('#tfCode');

/** Turns to a step of the card, away from what was asked for at the last one; the keyboard goes to its field. */
function show(mode: View, changes: Partial<CardState> = {}): void {
  assign(st(), { mode, request: null, ...changes });
  renderCard();
  say('');
  if (mode === 'totp') void drawQR();
  const code = codeInput();
  if (code) emptyCode(code);
  else document.getElementById('tfPhone')?.focus();
}

const showOverview = () => show(null, { totp: null, offMail: false });

async function drawQR(): Promise<void> {
  const { totp } = st();
  if (!totp) return;
  const picture = await drawQrCode(totp.uri ?? '').catch(
    () => html`${t('QR-Code nicht verfügbar – Schlüssel eintippen')}`,
  );
  if (st().totp === totp) render(byId('tfQr'), picture);
}

const turn = createTurns();

async function load(): Promise<void> {
  if (!state.currentAuthUser) return;
  const mine = st();
  const isNewest = turn();
  const status = await requestQuietly<Status>('/api/auth/2fa/status');
  if (!isNewest() || mayWorkLater(status)) return;
  mine.s = status.ok ? status : null;
  renderCard();
}

interface Answer<Fields> {
  reply: Reply<Fields>;
  /** The user has left the step meanwhile, and shall not be brought back. */
  isLeft: boolean;
}

/** One request at a time; undefined while another one is under way, and when another user has come meanwhile. */
async function ask<Fields>(path: string, body: object, doing = ''): Promise<Answer<Fields> | undefined> {
  const mine = st();
  if (mine.request) return undefined;
  const request = {};
  mine.request = request;
  renderCard();
  say(t(doing));
  const reply = await post<Fields>(path, body, true);
  if (mine !== st()) return undefined;
  const isLeft = mine.request !== request;
  if (!isLeft) mine.request = null;
  renderCard();
  return { reply, isLeft };
}

/** Asks for what a step needs. Undefined when it isn't to be had, which the card then says, or no longer wanted. */
async function prepare<Fields>(
  path: string,
  body: object,
  doing: string,
): Promise<Reply<Fields> | undefined> {
  const answer = await ask<Fields>(path, body, doing);
  if (!answer || answer.isLeft) return undefined;
  if (answer.reply.ok) return answer.reply;
  // A number that WhatsApp doesn't take is typed again.
  if (st().mode === 'wa2') show('wa1');
  say(answer.reply.error || t('Fehler'), true);
  return undefined;
}

async function beginTotp(): Promise<void> {
  const key = await prepare<AuthenticatorKey>('/api/auth/2fa/totp/begin', {}, 'Erzeuge QR-Code …');
  if (key) show('totp', { totp: key });
}

async function sendMail(mode: 'on' | 'off', offMail = false): Promise<void> {
  const sent = await prepare<{ sent_to: string; mail_ok: boolean }>(
    '/api/auth/2fa/setup',
    {},
    'Sende Code …',
  );
  if (!sent) return;
  show(mode, { offMail });
  if (sent.mail_ok === false) say(t('Mail ging nicht raus – bitte später nochmal.'), true);
  else say(tf('Code an {0} gesendet – hier eingeben.', sent.sent_to || curEmail()));
}

async function sendWhatsapp(): Promise<void> {
  const typed = document.querySelector<HTMLInputElement>('#tfPhone');
  const mine = st();
  if (typed) mine.phone = typed.value.trim();
  const { phone } = mine;
  const sent = await prepare<{ sent_to: string }>(
    '/api/auth/2fa/whatsapp/begin',
    { phone },
    'Sende Code per WhatsApp …',
  );
  if (sent) show('wa2', { waTo: sent.sent_to || phone });
}

/** Whether the server took a code whose answer was lost: it would refuse the same one now. */
async function hasSwitched(): Promise<boolean> {
  const mine = st();
  const former = mine.s;
  await load();
  const { s: status } = mine;
  if (!status || !former || mine !== st()) return false;
  return status.enabled !== former.enabled || (status.enabled === true && status.method !== former.method);
}

async function confirmStep(): Promise<void> {
  const field = codeInput();
  const { mode, request } = st();
  if (!field || request) return;
  if (!keepDigits(field)) return say(t('Bitte den 6-stelligen Code eingeben.'), true);
  const way = mode === 'totp' ? 'totp/enable' : mode === 'wa2' ? 'whatsapp/enable' : 'confirm';
  const enable = mode !== 'off';
  const answer = await ask<{ method: Method; device_token: string }>(
    `/api/auth/2fa/${way}`,
    { code: field.value, enable },
    'Prüfe …',
  );
  if (!answer) return;
  const { reply, isLeft } = answer;
  if (reply.ok) return switched(enable, reply, isLeft);
  if (reply.unanswered && (await hasSwitched()))
    return switched(enable, { method: st().s?.method }, isLeft || st().mode !== mode);
  if (isLeft || !field.isConnected) return;
  say(reply.error || t('Falscher Code'), true);
  emptyCode(field);
}

/** The account has changed, wherever the user is by now. */
function switched(
  enabled: boolean,
  { method, device_token: device }: { method?: Method | undefined; device_token?: string },
  isLeft: boolean,
): void {
  if (!enabled) setDev(curEmail());
  else if (device) setDev(curEmail(), device);
  if (!isLeft) showOverview();
  window.dispatchEvent(new Event('kavoron-2fa-changed'));
  page.showToast(
    enabled
      ? tf('Zwei-Faktor-Anmeldung ist an ({0})', t(methodName(method)))
      : t('Zwei-Faktor-Anmeldung ist aus'),
  );
  void load();
}

async function forget(): Promise<void> {
  const question =
    'Alle vertrauten Geräte vergessen? Beim nächsten Anmelden braucht jedes Gerät wieder einen Code.';
  const mine = st();
  if (!(await page.showConfirm(t(question))) || mine !== st()) return;
  const answer = await ask('/api/auth/2fa/forget-devices', {});
  if (!answer) return;
  // The server still trusts this device, so its token stays.
  if (!answer.reply.ok) return say(answer.reply.error || t('Fehler'), true);
  setDev(curEmail());
  page.showToast(t('Vertraute Geräte vergessen'));
  void load();
}

async function signOutOthers(): Promise<void> {
  const question = 'Alle anderen Geräte abmelden? Nur dieses Gerät bleibt angemeldet.';
  const mine = st();
  if (!(await page.showConfirm(t(question))) || mine !== st()) return;
  const answer = await ask<{ removed: number }>('/api/auth/logout-others', {});
  if (!answer) return;
  const { ok, removed = 0, error } = answer.reply;
  page.showToast(ok ? tf('{0} Gerät(e) abgemeldet', removed) : error || t('Fehler'));
  void load();
}

async function copyKey(): Promise<void> {
  // It can still be typed.
  if (await copy(st().totp?.secret ?? '')) page.showToast(t('Schlüssel kopiert'));
}

const submitting =
  (work: () => Promise<void>): Action =>
  ({ event }) => {
    event.preventDefault();
    void work();
  };

export function startTwoFactorCard(): void {
  if (isAndroid) return;
  const card = addCard(
    'account',
    html`<section class="card tf-card" id="twoFactorCard" hidden>
      <h3 class="label">Zwei-Faktor-Anmeldung</h3>
      <div class="line"><b id="tfTitle"></b><span class="badge push" id="tfState"></span></div>
      <div class="tf-body" id="tfBody"></div>
      <p class="hint" id="tfMsg" role="status"></p>
    </section>`,
    'accountCard',
  );
  handleActions(card, {
    choose: () => show('choose'),
    cancel: showOverview,
    'm-totp': () => void beginTotp(),
    'm-whatsapp': () => show('wa1'),
    'm-email': () => void sendMail('on'),
    off: () => (st().s?.method === 'totp' ? show('off') : void sendMail('off')),
    offmail: () => void sendMail('off', true),
    copykey: () => void copyKey(),
    'wa-send': submitting(sendWhatsapp),
    'totp-ok': submitting(confirmStep),
    'wa-ok': submitting(confirmStep),
    confirm: submitting(confirmStep),
    code: ({ element }) => void (element instanceof HTMLInputElement && keepDigits(element) && confirmStep()),
    forget: () => void forget(),
    others: () => void signOutOthers(),
  });
  onSignInChange(renderCard);
  whenLoaded(load);
  loadWhenShown('account', load);
}
