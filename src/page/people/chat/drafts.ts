/** What the user has begun to write, to each friend: it outlasts another conversation, a sign-out and a restart. */
import { state } from '../../core/page';
import { readJson, writeJson, writeText } from '../../core/storage';

const keyOf = () => `kavoron_chat_drafts_${state.currentAuthUser?.id}`;

function drafts(): Record<string, unknown> {
  const stored = readJson(keyOf());
  return stored instanceof Object && !Array.isArray(stored) ? { ...stored } : {};
}

export function draftFor(friendId: number): string {
  const draft = drafts()[friendId];
  return typeof draft === 'string' ? draft : '';
}

export function keepDraft(friendId: number, text: string): void {
  const { [friendId]: _, ...others } = drafts();
  const kept = text ? { ...others, [friendId]: text } : others;
  if (Object.keys(kept).length > 0) writeJson(keyOf(), kept);
  else writeText(keyOf(), null);
}
