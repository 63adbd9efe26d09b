/** Songs that friends send each other: the one that plays here, and what a click on a received one does. */
import { splitArtistTitle } from '../../../shared/track-name';
import { page, state } from '../../core/page';
import { t } from '../../core/text';
import { userSongs } from '../../music/library/user-songs';
import { openSearch } from '../../music/search/search-overlay';
import { playList } from '../../player/queue/shuffle-and-repeat';
import type { SharedSong } from './chat-records';

export function currentSong(): SharedSong | null {
  if (!state.currentTrackName) return null;
  const { artist, title } = splitArtistTitle(state.currentTrackName);
  return { title, artist: artist || null };
}

const plain = (text: string | null) => (text ?? '').toLowerCase().replace(/\s+/g, ' ').trim();

/** Its place among these tracks, or -1; where one of the two names no artist, the title alone decides. */
export function findSong({ title, artist }: SharedSong, tracks: readonly string[]): number {
  const [wantedTitle, wantedArtist] = [plain(title), plain(artist)];
  return tracks.findIndex((name) => {
    const track = splitArtistTitle(name);
    if (plain(track.title) !== wantedTitle) return false;
    return !wantedArtist || !track.artist || plain(track.artist) === wantedArtist;
  });
}

/** Plays it from the user's songs, or looks for it. */
export async function playSharedSong(song: SharedSong): Promise<void> {
  const { title, artist } = song;
  // The library's list goes on in the order that the user chose, but may show only some of the songs.
  for (const tracks of [state.libraryTracks, [...userSongs().values()]]) {
    const index = findSong(song, tracks);
    if (index < 0) continue;
    page.showToast(`▶ ${artist ? `${artist} – ${title}` : title}`);
    return playList(tracks, index);
  }
  openSearch(artist ? `${artist} - ${title}` : title);
  page.showToast(t('Nicht in deiner Bibliothek – hier kannst du ihn laden'));
}
