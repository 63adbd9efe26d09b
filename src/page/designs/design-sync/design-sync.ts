/**
 * Carries the look to the user's other devices. The account holds one record, and the server stamps each that comes: who
 * finds a newer stamp than the last one seen takes that look, and otherwise sends only what has changed here.
 */
import './design-sync.css';
import { type PageOperations, page, state, wrap } from '../../core/page';
import { startPoll } from '../../core/poll';
import { serverModule } from '../../core/request';
import { onSignInChange, perUser } from '../../core/session';
import { whenLoaded } from '../../core/started';
import { readText, writeText } from '../../core/storage';
import { t, tf } from '../../core/text';
import { isStudioOpen } from '../design-studio/design-studio-entry';
import { applyLook, lookNow, type ReceivedLook } from './device-look';
import { addSyncCard, isSyncOn, tellSync } from './sync-card';

const PUSH_DELAY = 1200;
const PULL_PACE = 5 * 60_000;
/** Who comes back to the window sooner has seen the newest look. */
const FRESH = 20_000;
const PATIENCE = { timeLimit: 15_000 };

const ask = serverModule('kavoron_design');

const held = perUser(() => ({
  /** The look that the account holds, as far as this device knows; empty while it doesn't. */
  sent: '',
  /** The record that came or went last, with what other platforms keep in it. */
  record: {} as ReceivedLook,
  pulledAt: 0,
  /** How many of this device's looks are on their way. */
  sending: 0,
  /** Records that got no answer: the account may hold one of them all the same. */
  unanswered: new Set<string>(),
}));

const canSync = () => state.currentAuthUser !== null && isSyncOn();
/** Without what other platforms have added, which no change here touches. */
const textNow = () => JSON.stringify(lookNow({}));

/** The device remembers for each user which of the account's looks it has seen, and whether its own is on its way. */
const userNow = () => String(state.currentAuthUser?.id ?? 0);
const keyOf = (what: 'ts' | 'unsent') => `kavoron_design_sync_${what}_${userNow()}`;
/** Whose look the device shows: after somebody else's, what it remembers of a user holds no more. */
const OWNER_KEY = 'kavoron_design_sync_user';
const showsOwnLook = () => readText(OWNER_KEY) === userNow();
const seenStamp = () => (showsOwnLook() && Number(readText(keyOf('ts')))) || 0;
const isUnsent = () => showsOwnLook() && readText(keyOf('unsent')) === '1';

function rememberStamp(stamp: number): void {
  writeText(keyOf('ts'), String(stamp));
  writeText(OWNER_KEY, userNow());
}

let applying = false;
let timer: ReturnType<typeof setTimeout> | undefined;

/** Several changes in a row go out as one. */
function schedulePush(): void {
  if (applying || !isSyncOn()) return;
  if (state.currentAuthUser) writeText(keyOf('unsent'), '1');
  clearTimeout(timer);
  timer = setTimeout(push, PUSH_DELAY);
}

async function push(): Promise<void> {
  if (!canSync()) return;
  // Another user's look must not replace the account's own, which may still be on its way here.
  await (showsOwnLook() || isStudioOpen() ? send() : pull());
}

async function send(): Promise<void> {
  // What the design studio shows is only tried on.
  if (isStudioOpen()) return schedulePush();
  const mine = held();
  const data = lookNow(mine.record);
  const text = textNow();
  if (text === mine.sent) {
    writeText(keyOf('unsent'), null);
    return;
  }
  const device = window.DesktopBridge ? 'Windows' : 'Web';
  mine.sent = '';
  mine.sending++;
  const reply = await ask<{ updated: number }>('/api/me/design', { json: { data, device }, ...PATIENCE });
  mine.sending--;
  if (mine !== held()) return;
  if (reply.ok) {
    mine.sent = text;
    mine.record = { ...data };
    mine.unanswered.clear();
    rememberStamp(reply.updated ?? 0);
    if (textNow() === text) writeText(keyOf('unsent'), null);
    tellSync(t('Gespeichert – gilt auf allen deinen Geräten'));
  } else if (reply.unanswered) {
    mine.unanswered.add(JSON.stringify(data));
    tellSync(t('Server nicht erreichbar – wird später übertragen'));
  } else tellSync(reply.error ?? t('Konnte nicht gespeichert werden'));
}

/** Says whether the device has the account's look now. */
function take(record: ReceivedLook): boolean {
  if (isStudioOpen()) return false;
  applying = true;
  try {
    applyLook(record);
    return true;
  } catch (failure) {
    console.warn('[Design-Sync]', failure);
    return false;
  } finally {
    applying = false;
  }
}

interface AccountLook {
  data: ReceivedLook | null;
  updated: number;
  device: string;
}

/** Fetches the account's look; `anyway` takes it even when the device has seen it. */
async function pull(anyway = false): Promise<void> {
  if (!canSync()) return;
  const mine = held();
  mine.pulledAt = Date.now();
  const { ok, data, updated = 0, device } = await ask<AccountLook>('/api/me/design', PATIENCE);
  // What is on its way from here replaces the look that the account held then.
  if (!ok || mine !== held() || mine.sending > 0 || !canSync()) return;
  // It comes from here, and must not replace what the user has chosen since.
  if (mine.unanswered.has(JSON.stringify(data))) rememberStamp(updated);
  const seen = seenStamp();
  if (!(data instanceof Object)) {
    // The account's first device gives it its look.
    if (seen === 0) mine.sent = '';
    if (seen === 0 || isUnsent()) await send();
    return;
  }
  mine.record = data;
  if (!anyway && updated <= seen) {
    if (isUnsent()) await send();
    else mine.sent ||= textNow();
    return;
  }
  if (!take(data)) return;
  mine.sent = textNow();
  mine.unanswered.clear();
  rememberStamp(updated);
  writeText(keyOf('unsent'), null);
  if (seen > 0) tellSync(tf('Design von {0} übernommen', device || t('einem anderen Gerät')));
}

/** The operations by which the user changes the look; a design tells of itself. */
const CHANGES = ['applyTheme', 'setMiniplayerPos', 'setSidebarMode', 'setFsTheme'] as const;

function pushAfter<Name extends (typeof CHANGES)[number]>(name: Name): void {
  const beneath = wrap(page, name, ((value: never) => {
    (beneath as (value: never) => void)(value);
    schedulePush();
  }) as NonNullable<PageOperations[Name]>);
}

export function startDesignSync(): void {
  for (const name of CHANGES) pushAfter(name);
  window.addEventListener('kavoron-design-changed', schedulePush);
  addSyncCard(() => {
    held().sent = '';
    void pull();
  });
  whenLoaded(() => {
    const poll = startPoll(() => Date.now() - held().pulledAt > FRESH && pull(), {
      every: PULL_PACE,
      hidden: 'pause',
    });
    window.addEventListener('focus', poll.now);
    onSignInChange((user) => user && poll.now());
  });
  window.KavoronDesignSync = {
    pull: () => pull(true),
    push,
    snapshot: () => lookNow(held().record),
  };
}
