/** What the user has begun to write, to each friend: it outlasts another conversation, a sign-out and a restart. */
import { state } from '../../core/page';
import { perUser } from '../../core/session';
import { readJson, writeJson, writeText } from '../../core/storage';

const keyOf = () => `kavoron_chat_drafts_${state.currentAuthUser?.id}`;

/** By the friends' ids. The device's storage may be full, so they are held here too. */
const drafts = perUser(() => {
  const stored = readJson(keyOf());
  return new Map<string, unknown>(stored instanceof Object ? Object.entries(stored) : []);
});

export function draftFor(friendId: number): string {
  const draft = drafts().get(String(friendId));
  return typeof draft === 'string' ? draft : '';
}

export function keepDraft(friendId: number, text: string): void {
  const all = drafts();
  if (text) all.set(String(friendId), text);
  else all.delete(String(friendId));
  if (all.size > 0) writeJson(keyOf(), Object.fromEntries(all));
  else writeText(keyOf(), null);
}
