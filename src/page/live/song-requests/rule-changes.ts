/**
 * Changes of the bot's rules. They lie over whatever the server tells until it has stored them, so that a list that comes
 * meanwhile undoes none.
 */
import { assign } from '../../../shared/assign';
import { page } from '../../core/page';
import { perUser } from '../../core/session';
import { t } from '../../core/text';
import { changesOf } from '../../server/changes';
import type { SongRequestSettings, SongRequestState, TwitchChannel } from './request-records';
import { askStream, songRequests, tellRequestsChange } from './request-state';

type Rules = Partial<SongRequestSettings>;

/** Typing and several switches in a row make one change. */
const DELAY = 350;

/** After a restart, a change may be older than the first list. */
async function askForRules(): Promise<Rules | undefined> {
  return (await askStream<SongRequestState>('/api/stream/state')).settings;
}

export const ruleChanges = changesOf<Rules>('song request rules', {
  touches: () => ['rules'],
  merge: (waiting, later) => ({ ...waiting, ...later }),
  async send(rules) {
    const mine = songRequests();
    const stored = mine.found?.settings ?? (await askForRules());
    if (!stored) return { ok: false, unanswered: true };
    const reply = await askStream<{ settings: SongRequestSettings; twitch: TwitchChannel }>(
      '/api/stream/settings',
      { json: { ...stored, ...rules } },
    );
    if (reply.ok && mine.found) {
      assign(mine.found, {
        settings: reply.settings ?? ({ ...stored, ...rules } as SongRequestSettings),
        ...(reply.twitch && { twitch: reply.twitch }),
      });
    }
    return reply;
  },
  update: tellRequestsChange,
});

/** What was changed last, and isn't sent yet. */
const unsent = perUser(() => ({ rules: {} as Rules, last: '', timer: 0 }));

/** The rules as the user has set them. */
export function currentRules(): Rules {
  return Object.assign({}, songRequests().found?.settings, ...ruleChanges.open(), unsent().rules);
}

async function save(): Promise<void> {
  const mine = unsent();
  const { rules, last } = mine;
  clearTimeout(mine.timer);
  if (Object.keys(rules).length === 0) return;
  mine.rules = {};
  const { ok, error, unanswered } = await ruleChanges.make(rules);
  if (unanswered) return;
  if (!ok) page.showToast(error ?? t('Speichern fehlgeschlagen'));
  else if (last === 'open') {
    page.showToast(t(rules.open ? 'Songwünsche geöffnet' : 'Songwünsche geschlossen'));
  }
}

export function changeRule<Key extends keyof SongRequestSettings>(
  key: Key,
  value: SongRequestSettings[Key],
): void {
  const mine = unsent();
  clearTimeout(mine.timer);
  mine.rules = { ...mine.rules, [key]: value };
  mine.last = key;
  mine.timer = window.setTimeout(save, key === 'open' ? 0 : DELAY);
  tellRequestsChange();
}

/** A change that the page leaves behind is sent at the next start. */
export function startRuleChanges(): void {
  window.addEventListener('pagehide', () => void save());
}
