/** The friends with what they do right now, how people become friends, and the account's own summary. */

import type {
  FriendEntry,
  FriendRequestEntry,
  ListenInvitation,
  MeSummary,
} from '../../../../src/page/facades/people';
import { stripExt } from '../../../../src/shared/track-name';
import type { Account } from '../../accounts';
import { achievementsOf, playsOf } from '../../people/achievements';
import {
  accept,
  befriend,
  codeOf,
  friendsOf,
  invitationsTo,
  inviteAlong,
  mayHear,
  part,
  privacyOf,
  requestsFrom,
  requestsTo,
} from '../../people/friends';
import { unreadFrom } from '../../people/messages';
import { personaOf } from '../../people/persona';
import { presenceOf } from '../../people/presence';
import { type Call, Refusal, routes } from '../../routing';
import { factorOf } from '../../second-factor';
import type { World } from '../../world';

function friendEntry(world: World, account: Account, friend: Account): FriendEntry {
  const { devices, isPlaying, isPrivate, lastSeen, track } = presenceOf(friend);
  return {
    id: friend.id,
    name: friend.name,
    ...personaOf(friend),
    online: devices.length > 0,
    playing: isPlaying,
    track: track ? stripExt(track) : null,
    private: isPrivate,
    devices,
    last_seen: lastSeen > 0 ? Math.floor(lastSeen / 1000) : null,
    can_listen: track !== undefined && mayHear(world, account, friend),
    unread: unreadFrom(world, account, friend),
  };
}

const requestEntry = (other: Account, at: number): FriendRequestEntry => ({
  id: other.id,
  name: other.name,
  ...personaOf(other),
  at,
});

const invitations = (account: Account): ListenInvitation[] =>
  Array.from(invitationsTo(account), ([from, { track, at }]) => ({
    id: from.id,
    name: from.name,
    avatar: personaOf(from).avatar,
    track,
    at,
  }));

const summary = (world: World, account: Account): MeSummary => ({
  name: account.name,
  email: account.email,
  ...personaOf(account),
  created_at: achievementsOf(account).record.since,
  privacy: privacyOf(account).value,
  twofa: factorOf(account).method !== null,
  stats: {
    tracks: account.music.library.size,
    playlists: account.music.playlists.size,
    friends: friendsOf(world, account).length,
    plays: playsOf(account),
  },
});

/** Whom a request is about. */
function otherOf({ world, body }: Call): Account {
  const other = world.account(body.number('id'));
  if (!other) throw new Refusal('Dieses Konto gibt es nicht mehr');
  return other;
}

function friendOf(call: Call): Account {
  const friend = otherOf(call);
  if (!friendsOf(call.world, call.account).includes(friend)) throw new Refusal('Ihr seid keine Freunde mehr');
  return friend;
}

export const friendRoutes = routes({
  'GET /api/friends': ({ world, account }) => ({
    friends: friendsOf(world, account).map((friend) => friendEntry(world, account, friend)),
    incoming: requestsTo(world, account).map(({ from, at }) => requestEntry(from, at)),
    outgoing: requestsFrom(world, account).map(({ to, at }) => requestEntry(to, at)),
    invites: invitations(account),
    me: summary(world, account),
    code: codeOf(account),
    chat: true,
    chat_unread: friendsOf(world, account).reduce(
      (sum, friend) => sum + unreadFrom(world, account, friend),
      0,
    ),
  }),

  'POST /api/friends/request': ({ world, account, body }) => {
    const query = body.text('query').trim().toLowerCase();
    const other = world.accounts.find(
      (known) => known.email === query || codeOf(known).toLowerCase() === query,
    );
    if (!other) throw new Refusal('Unter diesem Code oder dieser Adresse haben wir niemanden gefunden');
    if (other === account) throw new Refusal('Das ist dein eigener Code');
    const outcome = befriend(world, account, other);
    return {
      name: other.name,
      accepted: outcome === 'accepted',
      sent: outcome === 'sent',
      ...(outcome === 'friends' && { info: 'Ihr seid schon Freunde' }),
      ...(outcome === 'asked' && { info: 'Deine Anfrage wartet noch auf Antwort' }),
    };
  },

  'POST /api/friends/accept': (call) => {
    if (!accept(call.world, call.account, otherOf(call))) throw new Refusal('Die Anfrage gibt es nicht mehr');
    return {};
  },

  'POST /api/friends/remove': (call) => {
    part(call.world, call.account, otherOf(call));
    return {};
  },

  'POST /api/friends/privacy': ({ account, body }) => {
    const value = (['all', 'friends', 'none'] as const).find((known) => known === body.text('privacy'));
    if (!value) throw new Refusal('Das steht nicht zur Wahl');
    privacyOf(account).value = value;
    return {};
  },

  'POST /api/friends/invite': (call) => {
    const { track } = presenceOf(call.account);
    if (!track) throw new Refusal('Spiel erst etwas, wozu du einladen kannst');
    inviteAlong(call.account, friendOf(call), stripExt(track));
    return {};
  },

  'POST /api/friends/invite/answer': (call) => {
    const from = otherOf(call);
    const isOpen = invitationsTo(call.account).delete(from);
    if (!call.body.flag('accept')) return {};
    if (!isOpen || !presenceOf(from).track) throw new Refusal('Diese Einladung gilt nicht mehr');
    return {};
  },
});
