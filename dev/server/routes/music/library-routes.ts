/** The account's tracks with their audio and covers. */

import type { Account } from '../../accounts';
import { Refusal, routes } from '../../routing';
import { audioContent, coverContent, knownTrack } from '../../sound';

const LONGEST_NAME = 400;

export function findTrack(account: Account, name: string) {
  const track = knownTrack(account, name);
  if (!track) throw new Refusal('Diesen Titel gibt es nicht', 404);
  return track;
}

function rename({ music }: Account, oldName: string, wanted: string): void {
  const track = music.library.get(oldName);
  if (!track) throw new Refusal('Diesen Titel gibt es nicht', 404);
  const ending = /\.[^.\s]+$/.exec(oldName)?.[0] ?? '';
  const title = wanted.trim();
  if (title === '' || title === ending) throw new Refusal('Bitte einen Namen eingeben');
  if (title.length > LONGEST_NAME) throw new Refusal('Dieser Name ist zu lang');
  const name = title.endsWith(ending) ? title : title + ending;
  if (name === oldName) return;
  if (music.library.has(name)) throw new Refusal('Einen Titel mit diesem Namen gibt es schon', 409);

  music.library.delete(oldName);
  music.library.set(name, { ...track, name });
  for (const playlist of music.playlists.values()) {
    playlist.tracks = playlist.tracks.map((entry) => (entry === oldName ? name : entry));
  }
  for (const play of music.plays) if (play.track === oldName) play.track = name;
}

export const libraryRoutes = routes({
  'GET /api/library': ({ account }) => ({
    files: Array.from(account.music.library.values(), ({ song: _, ...file }) => file),
  }),

  'GET /api/library/file/:name': ({ account, params }) => audioContent(findTrack(account, params.name).song),

  'GET /api/library/art/:name': ({ account, params, query }) =>
    coverContent(findTrack(account, params.name), Number(query.get('s'))),

  'POST /api/library/rename': ({ account, body }) => {
    rename(account, body.text('old_name'), body.text('new_name'));
    return {};
  },

  'DELETE /api/library/:name': ({ account, params }) => {
    const { library, playlists } = account.music;
    if (!library.delete(params.name)) throw new Refusal('Diesen Titel gibt es nicht', 404);
    for (const playlist of playlists.values()) {
      playlist.tracks = playlist.tracks.filter((name) => name !== params.name);
    }
    return {};
  },
});
