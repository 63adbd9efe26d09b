/** The account's playlists; the one for the likes is made by the first like. */

import { assign } from '../../../../src/shared/assign';
import { isStreamName } from '../../../../src/shared/track-name';
import { type Account, LIKES, type Playlist } from '../../accounts';
import { type Fields, Refusal, routes } from '../../routing';

const LONGEST_NAME = 300;

function playlistOf({ music }: Account, name: string): Playlist {
  const playlist = music.playlists.get(name);
  if (!playlist) throw new Refusal('Diese Playlist gibt es nicht', 404);
  return playlist;
}

/** The playlist of that name, new when there is none. */
function playlistFor(account: Account, name: string): Playlist {
  return account.music.playlists.get(name) ?? newPlaylist(account, name);
}

function newPlaylist({ music }: Account, name: string): Playlist {
  checkName(name);
  if (music.playlists.has(name)) throw new Refusal('Eine Playlist mit diesem Namen gibt es schon', 409);
  const playlist: Playlist = { tracks: [], isPublic: false };
  music.playlists.set(name, playlist);
  return playlist;
}

function checkName(name: string): void {
  if (name.trim() === '') throw new Refusal('Bitte einen Namen eingeben');
  if (name.length > LONGEST_NAME) throw new Refusal('Dieser Name ist zu lang');
}

/** Only tracks of the own library and streamed songs can stand in a playlist, each once. */
function knownTracks({ music }: Account, names: readonly string[]): string[] {
  return [...new Set(names)].filter((name) => music.library.has(name) || isStreamName(name));
}

function append(account: Account, playlist: Playlist, names: readonly string[]): number {
  const held = new Set(playlist.tracks);
  const added = knownTracks(account, names).filter((name) => !held.has(name));
  playlist.tracks.push(...added);
  return added.length;
}

function trackOf(account: Account, body: Fields): string {
  const [track] = knownTracks(account, [body.text('track')]);
  if (track === undefined) throw new Refusal('Diesen Titel gibt es nicht', 404);
  return track;
}

export const playlistRoutes = routes({
  'GET /api/playlists': ({ account }) => ({
    playlists: Array.from(account.music.playlists, ([name, { tracks, isPublic }]) => ({
      name,
      count: tracks.length,
      is_public: isPublic,
    })),
  }),

  'GET /api/playlists/tracks': ({ account, query }) => {
    const name = query.get('name') ?? '';
    // Nobody creates the likes, so asking for them before the first like is no mistake.
    if (name === LIKES && !account.music.playlists.has(LIKES)) return { tracks: [] };
    return { tracks: playlistOf(account, name).tracks };
  },

  'POST /api/playlists/create': ({ account, body }) => {
    newPlaylist(account, body.text('name').trim());
    return {};
  },

  'POST /api/playlists/delete': ({ account, body }) => {
    playlistOf(account, body.text('name'));
    account.music.playlists.delete(body.text('name'));
    return {};
  },

  'POST /api/playlists/rename': ({ account, body }) => {
    const oldName = body.text('old_name');
    const playlist = playlistOf(account, oldName);
    if (oldName === LIKES) throw new Refusal('Deine Lieblingssongs behalten ihren Namen');
    const name = body.text('new_name').trim();
    if (name === oldName) return {};
    assign(newPlaylist(account, name), playlist);
    account.music.playlists.delete(oldName);
    return {};
  },

  'POST /api/playlists/add_track': ({ account, body }) => {
    const name = body.text('name');
    const track = trackOf(account, body);
    append(account, name === LIKES ? playlistFor(account, name) : playlistOf(account, name), [track]);
    return {};
  },

  'POST /api/playlists/remove_track': ({ account, body }) => {
    const playlist = playlistOf(account, body.text('name'));
    playlist.tracks = playlist.tracks.filter((track) => track !== body.text('track'));
    return {};
  },

  'POST /api/playlists/set_tracks': ({ account, body }) => {
    playlistFor(account, body.text('name')).tracks = knownTracks(account, body.texts('tracks'));
    return {};
  },

  'POST /api/playlists/add_tracks_bulk': ({ account, body }) => ({
    added: append(account, playlistFor(account, body.text('name')), body.texts('tracks')),
  }),

  'POST /api/playlists/publish': ({ account, body }) => {
    const playlist = playlistOf(account, body.text('name'));
    const isPublic = body.flag('public');
    if (isPublic && playlist.tracks.length === 0) throw new Refusal('Eine leere Playlist kann nicht senden');
    playlist.isPublic = isPublic;
    return {};
  },
});
