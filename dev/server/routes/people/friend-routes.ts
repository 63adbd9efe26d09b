/** The friends with what they do right now, and the account's own summary. */

import { stripExt } from '../../../../src/shared/track-name';
import type { Account } from '../../accounts';
import { friendsOf } from '../../people/friends';
import { unreadFrom } from '../../people/messages';
import { personaOf } from '../../people/persona';
import { presenceOf } from '../../people/presence';
import { routes } from '../../routing';
import type { World } from '../../world';

function friendEntry(world: World, account: Account, friend: Account): object {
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
    can_listen: track !== undefined,
    unread: unreadFrom(world, account, friend),
  };
}

const summary = (world: World, account: Account): object => ({
  name: account.name,
  email: account.email,
  ...personaOf(account),
  created_at: '2026-01-01 12:00:00',
  privacy: 'friends',
  twofa: false,
  stats: {
    tracks: account.music.library.size,
    playlists: account.music.playlists.size,
    friends: friendsOf(world, account).length,
    plays: account.music.plays.length,
  },
});

export const friendRoutes = routes({
  'GET /api/friends': ({ world, account }) => ({
    friends: friendsOf(world, account).map((friend) => friendEntry(world, account, friend)),
    incoming: [],
    outgoing: [],
    invites: [],
    me: summary(world, account),
    code: `KAV-${String(account.id).padStart(4, '0')}`,
    chat: true,
    chat_unread: friendsOf(world, account).reduce(
      (sum, friend) => sum + unreadFrom(world, account, friend),
      0,
    ),
  }),
});
