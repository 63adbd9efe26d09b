/** What an account has at Spotify: liked songs, playlists of its own, and some that it follows. */

import { coverPath, type StreamSong, streamSongs } from '../streams';

interface SpotifyPlaylist {
  id: string;
  name: string;
  own: boolean;
  songs: readonly StreamSong[];
}

export const spotifyLikes: readonly StreamSong[] = streamSongs.slice(0, 1500);

export const spotifyPlaylists: readonly SpotifyPlaylist[] = [
  { id: 'kueche', name: 'Küche am Sonntag', own: true, songs: streamSongs.slice(5, 47) },
  { id: 'alles', name: 'Alles, was ich je gehört habe', own: true, songs: streamSongs.slice(0, 3200) },
  {
    id: 'wild',
    name: '<img src=x onerror="document.title=1"> & "Söhne"',
    own: true,
    songs: streamSongs.slice(40, 52),
  },
  { id: 'leer', name: 'Noch leer', own: true, songs: [] },
  { id: 'woche', name: 'Dein Mix der Woche', own: false, songs: streamSongs.slice(300, 330) },
];

export const spotifyLibrary = (origin: string) => ({
  liked: spotifyLikes.length,
  playlists: spotifyPlaylists.map(({ id, name, own, songs: [first, ...others] }) => ({
    id,
    name,
    own,
    count: first ? others.length + 1 : 0,
    ...(first && { image: origin + coverPath(first) }),
  })),
});
