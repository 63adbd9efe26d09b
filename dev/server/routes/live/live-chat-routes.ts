/** The chat beside a broadcast. */

import type { Account } from '../../accounts';
import { broadcastBy } from '../../live/broadcasts';
import { chatOf, remove, write } from '../../live/live-chat';
import { personaOf } from '../../people/persona';
import { type Call, openRoutes, Refusal, routes } from '../../routing';

/**
 * Serves twice: as the most characters in a message, and as the most messages and deletions in one
 * answer.
 */
const LONGEST = 200;

/**
 * Writing and moderating need a running broadcast and are refused without one. Reading doesn't go
 * through here, because it answers live: false instead.
 */
function openChat({ world, params }: Pick<Call<'dj'>, 'world' | 'params'>) {
  if (!broadcastBy(world, Number(params.dj))) throw new Refusal('Der Live-Stream ist beendet.');
  return chatOf(world, Number(params.dj));
}

/**
 * The DJ's id comes from the path as text and has to become a number before it can equal an
 * account's.
 */
const isModerator = (account: Account | undefined, dj: string) =>
  account !== undefined && (account.isAdmin || account.id === Number(dj));

export const liveChatRoutes = [
  ...openRoutes({
    'GET /api/onair/chat/:dj': ({ world, account, params, query }) => {
      if (!broadcastBy(world, Number(params.dj))) return { live: false };
      const { messages, deleted, muted } = chatOf(world, Number(params.dj));
      // Without after this is 0, so a first request gets everything with a higher id.
      const after = Number(query.get('after'));
      // Deletions go out separately so that a page can take away messages it already shows. If 250
      // messages are waiting, the last 200 are sent.
      return {
        live: true,
        mod: isModerator(account, params.dj),
        muted: account ? muted.has(account.id) : false,
        deleted: deleted.slice(-LONGEST),
        messages: messages.filter(({ id, text }) => id > after && text !== '').slice(-LONGEST),
      };
    },
  }),

  ...routes({
    'POST /api/onair/chat/:dj': (call) => {
      const { account, params, body } = call;
      const chat = openChat(call);
      // Trimmed before both checks: spaces alone count as empty, and outer spaces don't count
      // towards the 200.
      const text = body.text('text').trim();
      if (text === '') throw new Refusal('Die Nachricht ist leer');
      if (text.length > LONGEST) throw new Refusal('Die Nachricht ist zu lang');
      if (chat.muted.has(account.id)) throw new Refusal('Der DJ hat dich im Chat stummgeschaltet.');
      const { id, name } = account;
      write(chat, { uid: id, name, avatar: personaOf(account).avatar, text, dj: id === Number(params.dj) });
      return {};
    },

    'POST /api/onair/chat/:dj/mod': (call) => {
      const { account, params, body } = call;
      // Comes before openChat, so others get the 403 whether or not the broadcast is running.
      if (!isModerator(account, params.dj)) throw new Refusal('Das darf nur der DJ', 403);
      const chat = openChat(call);
      const muted = body.number('mute');
      // A mute of 0 matches neither branch, which leaves the muted viewers alone when only a
      // message is to be deleted.
      if (muted && body.flag('on')) chat.muted.add(muted);
      else if (muted) chat.muted.delete(muted);
      // One pass does both jobs: it removes the message named in delete and, when somebody is
      // being muted, all that they wrote. Unmuting removes nothing and brings nothing back.
      remove(chat, ({ id, uid }) => id === body.number('delete') || (uid === muted && body.flag('on')));
      return {};
    },
  }),
];
