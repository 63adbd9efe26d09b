/** Connects the accounts whose chats the bot hears, and takes them away again. */
import { page } from '../../core/page';
import { startPoll } from '../../core/poll';
import type { Reply } from '../../core/request';
import { t } from '../../core/text';
import { sameUser } from '../../core/turns';
import { webAddress } from '../../ui/markup/markup';
import { loadRequests } from './request-loading';
import { askStream, songRequests } from './request-state';

/** The bot's own account serves all streamers. */
export type ChatAccount = 'kick' | 'twitch' | 'bot';

interface Texts {
  refused: string;
  signIn: string;
  connected: string;
  question: readonly [message: string, title: string];
}

const TEXTS: Readonly<Record<ChatAccount, Texts>> = {
  kick: {
    refused: 'Kick-Verbindung nicht möglich',
    signIn: 'Im Browser bei Kick anmelden und „Erlauben“ klicken …',
    connected: '✓ Kick verbunden – der Bot hört jetzt im Chat zu',
    question: ['Der Bot hört dann nicht mehr im Chat zu.', 'Kick trennen?'],
  },
  twitch: {
    refused: 'Twitch-Verbindung nicht möglich',
    signIn: 'Im Browser bei Twitch anmelden und „Autorisieren“ klicken …',
    connected: '✓ Twitch verbunden – Kavoron hört jetzt im Chat zu',
    question: [
      'Kavoron hört dann nicht mehr im Twitch-Chat zu, die Kanalpunkte-Belohnung wird gelöscht.',
      'Twitch trennen?',
    ],
  },
  bot: {
    refused: 'Twitch-Verbindung nicht möglich',
    signIn: 'Im Browser mit dem Bot-Konto bei Twitch anmelden …',
    connected: '✓ Kavoron-Bot verbunden',
    question: ['Kavoron antwortet dann mit dem Namen der Streamer.', 'Kavoron-Bot trennen?'],
  },
};

function ask<Fields>(account: ChatAccount, what: string): Promise<Reply<Fields>> {
  const service = account === 'kick' ? 'kick' : 'twitch';
  const json = account === 'kick' ? {} : { bot: account === 'bot' };
  return askStream<Fields>(`/api/stream/${service}/${what}`, { json });
}

function isConnected(account: ChatAccount): boolean {
  const { found } = songRequests();
  return account === 'bot' ? Boolean(found?.twitch_bot) : found?.[account]?.connected === true;
}

/** In milliseconds, and about three minutes in all. */
const PACE = 2000;
const LOOKS = 91;

const waits = new Map<ChatAccount, { stop(): void }>();

/** Says so when the streamer has agreed on the sign-in page. */
function waitConnect(account: ChatAccount): void {
  waits.get(account)?.stop();
  const isSame = sameUser();
  let looks = 0;
  const poll = startPoll(
    async () => {
      await loadRequests();
      const isThere = isSame() && isConnected(account);
      if (isThere) page.showToast(t(TEXTS[account].connected));
      looks++;
      if (isThere || !isSame() || looks >= LOOKS) poll.stop();
    },
    { every: PACE },
  );
  waits.set(account, poll);
}

export async function connect(account: ChatAccount): Promise<void> {
  const { refused, signIn } = TEXTS[account];
  const { ok, error, url } = await ask<{ url: string }>(account, 'connect');
  const address = webAddress(url);
  if (!ok || !address) {
    page.showToast(error ?? t(refused));
    return;
  }
  window.open(address, '_blank', 'noopener');
  page.showToast(t(signIn));
  waitConnect(account);
}

export async function disconnect(account: ChatAccount): Promise<void> {
  const [message, title] = TEXTS[account].question;
  if (!(await page.showConfirm(t(message), t(title)))) return;
  const { ok, error } = await ask(account, 'disconnect');
  if (!ok) page.showToast(error ?? t('Fehlgeschlagen'));
  await loadRequests();
}

/** The platforms end what they tell the bot now and then. */
export async function resubscribe(account: 'kick' | 'twitch'): Promise<void> {
  const { ok, error } = await ask(account, 'resubscribe');
  const done = account === 'kick' ? 'Chat-Abo erneuert' : 'Twitch-Abo erneuert';
  page.showToast(ok ? t(done) : (error ?? t('Fehlgeschlagen')));
  await loadRequests();
}
