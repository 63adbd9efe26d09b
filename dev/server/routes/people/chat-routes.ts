/** Messages between friends. */

import type { SharedSong } from '../../../../src/page/people/chat/chat-records';
import { assign } from '../../../../src/shared/assign';
import type { Account } from '../../accounts';
import { friendsOf } from '../../people/friends';
import {
  conversationsOf,
  type Dialogue,
  dialogueOf,
  type Message,
  messageFor,
  reactionsFor,
} from '../../people/messages';
import { personaOf } from '../../people/persona';
import { presenceOf } from '../../people/presence';
import { type Fields, Refusal, routes } from '../../routing';
import type { World } from '../../world';

/** As many messages go out at once. */
const PAGE = 50;
const LONGEST_TEXT = 1000;
/** Somebody counts as typing for this long after the last word of it. */
const TYPING_MS = 5000;

const ANSWERS = [
  'Haha, stimmt 😄',
  'Klingt gut!',
  'Ich hör gleich mal rein.',
  'Bin dabei 🎶',
  'Erzähl ich dir später!',
];

interface Partners {
  world: World;
  account: Account;
  params: { id: string };
}

function open({ world, account, params }: Partners): { friend: Account; dialogue: Dialogue } {
  const friend = world.account(Number(params.id));
  if (!friend || friend === account) throw new Refusal('Diese Person gibt es nicht', 404);
  return { friend, dialogue: dialogueOf(world, account, friend) };
}

/** For what only friends may do. */
function openToWrite(call: Partners): { friend: Account; dialogue: Dialogue } {
  const opened = open(call);
  if (!friendsOf(call.world, call.account).includes(opened.friend))
    throw new Refusal('Ihr seid keine Freunde mehr', 403);
  return opened;
}

function messageOf({ messages }: Dialogue, body: Fields): Message {
  const message = messages.find(({ id }) => id === body.number('id'));
  if (!message || message.isDeleted) throw new Refusal('Diese Nachricht gibt es nicht mehr', 404);
  return message;
}

function readTrack(value: unknown): SharedSong | null {
  if (!(value instanceof Object && 'title' in value && typeof value.title === 'string')) return null;
  const artist = 'artist' in value && typeof value.artist === 'string' ? value.artist : null;
  return { title: value.title.slice(0, 300), artist: artist?.slice(0, 300) || null };
}

export const chatRoutes = routes({
  'GET /api/chat': ({ world, account }) => ({
    chats: conversationsOf(world, account, (friend) => personaOf(friend).avatar),
  }),

  'GET /api/chat/:id': (call) => {
    const { world, account, query } = call;
    const { friend, dialogue } = open(call);
    const { messages } = dialogue;
    const [after, before] = [Number(query.get('after')), Number(query.get('before'))];
    const wanted = after
      ? messages.filter(({ id }) => id > after)
      : messages.filter(({ id }) => !before || id < before).slice(-PAGE);
    const answer = {
      messages: wanted.map((message) => messageFor(account, message)),
      older: (wanted[0]?.id ?? 0) > (messages[0]?.id ?? 0),
    };
    if (before) return answer;
    dialogue.readUpTo.set(account, messages.at(-1)?.id ?? 0);
    return {
      ...answer,
      friend: { name: friend.name, avatar: personaOf(friend).avatar },
      can_send: friendsOf(world, account).includes(friend),
      deleted: messages.filter(({ isDeleted }) => isDeleted).map(({ id }) => id),
      reactions: reactionsFor(account, dialogue),
      read_upto:
        messages.findLast(({ id, from }) => from === account && id <= (dialogue.readUpTo.get(friend) ?? 0))
          ?.id ?? 0,
      typing: (dialogue.typingUntil.get(friend) ?? 0) > Date.now(),
    };
  },

  'POST /api/chat/:id': (call) => {
    const { account, body } = call;
    const { friend, dialogue } = openToWrite(call);
    const text = body.text('text').trim();
    const track = readTrack(body.record['track']);
    if (!text && !track) throw new Refusal('Die Nachricht ist leer');
    if (text.length > LONGEST_TEXT) throw new Refusal('Die Nachricht ist zu lang');
    const message = dialogue.add(account, text, track);
    const isAway = presenceOf(friend).devices.length === 0;
    const isPlayed = friend.life && Date.now() - friend.seenAt > TYPING_MS;
    if (isPlayed && !isAway) dialogue.answerLater(friend, ANSWERS[message.id % ANSWERS.length] ?? '');
    return { message: messageFor(account, message) };
  },

  'POST /api/chat/:id/react': (call) => {
    const { account, body } = call;
    const { dialogue } = openToWrite(call);
    const { reactions } = messageOf(dialogue, body);
    const emoji = body.text('emoji');
    if (!emoji || emoji.length > 16) throw new Refusal('Diese Reaktion gibt es nicht');
    const givers = reactions.get(emoji) ?? new Set<Account>();
    if (!givers.delete(account)) givers.add(account);
    if (givers.size > 0) reactions.set(emoji, givers);
    else reactions.delete(emoji);
    return { reactions: reactionsFor(account, dialogue) };
  },

  'POST /api/chat/:id/delete': (call) => {
    const message = messageOf(open(call).dialogue, call.body);
    if (message.from !== call.account) throw new Refusal('Das ist nicht deine Nachricht', 403);
    assign(message, { isDeleted: true, text: '', track: null });
    message.reactions.clear();
    return {};
  },

  'POST /api/chat/:id/typing': (call) => {
    openToWrite(call).dialogue.typingUntil.set(call.account, Date.now() + TYPING_MS);
    return {};
  },
});
