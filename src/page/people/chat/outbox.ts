/**
 * The user's messages on their way: each shows at once, and goes out after the ones before it to the same friend. What
 * gets no answer stays here, over a restart too, until the server has it.
 */
import { page } from '../../core/page';
import { mayWorkLater, type Reply, route } from '../../core/request';
import { perUser } from '../../core/session';
import { t } from '../../core/text';
import { sameUser } from '../../core/turns';
import { changesOf, LONG_CHANGE_TIME } from '../../server/changes';
import type { ChatMessage, SharedSong } from './chat-records';
import { ask, FETCH_TIME } from './chat-requests';
import { type Conversation, chat } from './chat-state';
import { draftFor, keepDraft } from './drafts';
import { mergeMessages } from './merge-messages';

interface Outgoing {
  friend: number;
  text: string;
  track: SharedSong | null;
  /** Unix seconds. */
  at: number;
  /** The newest message before it that the page knew. */
  after: number;
  /** Whether the page had heard from the server just then, and so knew all before it. */
  knewAll: boolean;
}

/** Those that have never been sent. Of any other the server may hold a copy, whose answer was lost. */
const unsent = new WeakSet<Outgoing>();

/** The newest of the user's messages to each friend that the server has confirmed. */
const confirmed = perUser(() => new Map<number, number>());

/** In milliseconds: who sees the conversation hears from the server more often. */
const UP_TO_DATE = 10_000;
/** So many seconds the server's clock may be behind this one. */
const CLOCKS_DIFFER = 300;

/**
 * Something older with the same words is none. Where the page may not have known it yet, only the time tells, and clocks
 * may be wrong.
 */
function findCopy(
  { friend, text, track, at, after, knewAll }: Outgoing,
  messages: readonly ChatMessage[] = [],
) {
  const former = Math.max(after, confirmed().get(friend) ?? 0);
  return messages.find(
    (message) =>
      message.mine &&
      message.id > former &&
      (knewAll || message.at >= at - CLOCKS_DIFFER) &&
      message.text === text &&
      message.track?.title === track?.title,
  );
}

/** As if the server had just taken it, if it has; the page reads without the friend being told so. */
async function askForCopy(outgoing: Outgoing): Promise<Reply<{ message: ChatMessage }> | undefined> {
  const path = `${route`/api/chat/${outgoing.friend}`}?before=${Number.MAX_SAFE_INTEGER}`;
  const reply = await ask<{ messages: readonly ChatMessage[] }>(path, { timeLimit: FETCH_TIME });
  if (!reply.ok) return reply;
  const message = findCopy(outgoing, reply.messages);
  return message && { ok: true, message };
}

async function send(outgoing: Outgoing): Promise<Reply<{ message: ChatMessage }>> {
  const { friend, text, track } = outgoing;
  const isTheirs = sameUser();
  const copy = unsent.delete(outgoing) ? undefined : await askForCopy(outgoing);
  // It would go out in the name of who has signed in meanwhile.
  if (!isTheirs()) return { ok: false, unanswered: true };
  const reply =
    copy ??
    (await ask<{ message: ChatMessage }>(route`/api/chat/${friend}`, {
      json: { text, ...(track && { track }) },
      timeLimit: LONG_CHANGE_TIME,
    }));
  if (!isTheirs()) return reply;
  const { ok, message, error } = reply;
  if (ok && message) {
    confirmed().set(friend, message.id);
    const conversation = chat().known.get(friend);
    if (conversation?.isLoaded) conversation.messages = mergeMessages(conversation.messages, [message]);
  } else if (!ok && !mayWorkLater(reply)) {
    giveBack(outgoing);
    return { ...reply, error: t(error || 'Senden ging nicht') };
  }
  return reply;
}

/** What each draft begins with, of what was refused. */
const refused = perUser(() => new Map<number, string>());

/** What the server refuses stands in the input field again, in its order, before what has been written since. */
function giveBack({ friend, text, track }: Outgoing): void {
  const draft = draftFor(friend);
  const former = refused().get(friend) ?? '';
  const earlier = `${draft}\n`.startsWith(`${former}\n`) ? former : '';
  const back = [earlier, text].filter(Boolean).join('\n');
  const written = draft.slice(earlier.length).replace(/^\n/, '');
  refused().set(friend, back);
  keepDraft(friend, [back, written].filter(Boolean).join('\n'));
  const conversation = chat().known.get(friend);
  if (conversation) conversation.share ??= track;
}

let onChange = (_friend: number) => {};

const outbox = changesOf<Outgoing>('chat message', {
  touches: ({ friend }) => [String(friend)],
  send,
  update: ({ friend }) => onChange(friend),
});

/** Calls back when a message to this friend has come or gone; a refused one has gone back into the draft. */
export function onOutboxChange(listener: typeof onChange): void {
  onChange = listener;
}

/** Completes with whether the server has taken the message; what it refuses has gone back into the draft. */
export async function sendMessage(
  { id, messages, fetchedAt }: Conversation,
  text: string,
  track: SharedSong | null,
): Promise<boolean> {
  // What had come back has gone out again, or was deleted.
  refused().delete(id);
  const at = Math.floor(Date.now() / 1000);
  const knewAll = Date.now() - fetchedAt < UP_TO_DATE;
  const outgoing = { friend: id, text, track, at, after: messages.at(-1)?.id ?? 0, knewAll };
  unsent.add(outgoing);
  const { error } = await outbox.make(outgoing);
  if (error) page.showToast(error);
  return !error;
}

/** Each as a message of its own, by which its row knows it. */
const shown = new WeakMap<Outgoing, ChatMessage>();
let lastId = 0;

function asMessage(outgoing: Outgoing): ChatMessage {
  const { text, track, at } = outgoing;
  const message = shown.get(outgoing) ?? { id: --lastId, at, mine: true, text, track, deleted: false };
  shown.set(outgoing, message);
  return message;
}

/** What the server has yet to take, with ids below zero. */
export function waitingFor({ id, messages }: Conversation): ChatMessage[] {
  const waiting = outbox.open().filter(({ friend }) => friend === id);
  // A fetch may have brought the first one before its own answer came.
  const [first] = waiting;
  if (first && findCopy(first, messages)) waiting.shift();
  return waiting.map(asMessage);
}
