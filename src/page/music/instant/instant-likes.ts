/** Likes songs without downloading them. */
import { stripExt } from '../../../shared/track-name';
import { page, state } from '../../core/page';
import { tf } from '../../core/text';
import type { InstantPlay } from '../../facades/music';
import { isLikedSong, toggleLike } from '../library/song-likes';

export const isLiked: InstantPlay['isLiked'] = (name) => isLikedSong(name ?? '');

export const like: InstantPlay['like'] = async (wanted, on) => {
  const name = wanted ?? state.currentTrackName;
  if (!name || on === isLikedSong(name)) return;
  const text = isLikedSong(name) ? 'Aus Lieblingssongs entfernt: {0}' : 'Zu Lieblingssongs hinzugefügt: {0}';
  // Nobody waits for the server; if it refuses, the notice about that takes this one's place.
  toggleLike(name);
  page.showToast(tf(text, stripExt(name)));
};
