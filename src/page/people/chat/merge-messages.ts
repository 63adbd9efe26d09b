/** How the messages of an answer join those that the page holds. */
import type { ChatMessage } from './chat-records';

const isSame = (one: ChatMessage, other: ChatMessage) => JSON.stringify(one) === JSON.stringify(other);

/** Each message once, by their ids. One that hasn't changed stays the same record, by which its row knows it. */
export function mergeMessages(
  held: readonly ChatMessage[],
  incoming: readonly ChatMessage[],
): readonly ChatMessage[] {
  const [first, last] = [incoming[0], incoming.at(-1)];
  if (!first || !last) return held;
  const [oldest, newest] = [held[0], held.at(-1)];
  if (!oldest || !newest || first.id > newest.id) return [...held, ...incoming];
  if (last.id < oldest.id) return [...incoming, ...held];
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
