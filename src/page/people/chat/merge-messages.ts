/** How the messages of an answer join those that the page holds. */
import type { ChatMessage } from './chat-records';

const isSame = (one: ChatMessage, other: ChatMessage) => JSON.stringify(one) === JSON.stringify(other);

/** Each message once, by their ids. One that hasn't changed stays the same record, by which its row knows it. */
export function mergeMessages(
  held: readonly ChatMessage[],
  incoming: readonly ChatMessage[],
): readonly ChatMessage[] {
  if (incoming.length === 0) return held;
  const byId = new Map(held.map((message) => [message.id, message]));
  for (const message of incoming) {
    const former = byId.get(message.id);
    if (!former || !isSame(former, message)) byId.set(message.id, message);
  }
  return [...byId.values()].sort((one, other) => one.id - other.id);
}

export function markDeleted(messages: readonly ChatMessage[], ids: Iterable<number>): readonly ChatMessage[] {
  const deleted = new Set(ids);
  const isNew = ({ id, deleted: isMarked }: ChatMessage) => !isMarked && deleted.has(id);
  if (deleted.size === 0 || !messages.some(isNew)) return messages;
  return messages.map((message) =>
    isNew(message) ? { ...message, deleted: true, text: '', track: null } : message,
  );
}
