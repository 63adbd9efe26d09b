/** What the user does with a message that is there. */
import { page } from '../../core/page';
import { route } from '../../core/request';
import { t } from '../../core/text';
import { copy } from '../../ui/controls/clipboard';
import type { ChatMessage, ChatReactionEntry } from './chat-records';
import { ask } from './chat-requests';
import { chat } from './chat-state';
import { drawMessages } from './conversation-view';
import { takeReactions } from './conversations';
import { markDeleted } from './merge-messages';

export const messageWith = (id: number): ChatMessage | undefined =>
  chat().open?.messages.find((message) => message.id === id);

/** The server gives the emoji, or takes it back. */
export async function react(id: number, emoji: string): Promise<void> {
  const { open } = chat();
  if (!open) return;
  const reply = await ask<{ reactions: readonly ChatReactionEntry[] }>(route`/api/chat/${open.id}/react`, {
    json: { id, emoji },
  });
  if (!reply.ok) return page.showToast(t(reply.error || 'Fehler'));
  takeReactions(open, reply.reactions);
  if (chat().open === open) drawMessages();
}

export async function copyMessage(id: number): Promise<void> {
  if (await copy(messageWith(id)?.text ?? '')) page.showToast(t('Kopiert'));
}

export async function deleteMessage(id: number): Promise<void> {
  const { open } = chat();
  const question = t('Sie verschwindet auch bei deinem Freund.');
  if (!open || !(await page.showConfirm(question, t('Nachricht löschen?')))) return;
  const { ok, error } = await ask(route`/api/chat/${open.id}/delete`, { json: { id } });
  if (!ok) return page.showToast(t(error || 'Fehler'));
  open.messages = markDeleted(open.messages, [id]);
  if (chat().open === open) drawMessages();
}
