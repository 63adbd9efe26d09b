/** Likes an album's songs. Whether one is liked, the likes themselves tell, as a stream or as a file of the same name. */
import type { TrackName } from '../../../shared/records';
import { stripExt } from '../../../shared/track-name';
import { page, state } from '../../core/page';
import { t, tf } from '../../core/text';
import { likeAll, toggleFavorite } from '../library/likes';

/** What a file and a stream of the same song have in common. */
export const songKey = (name: TrackName) => stripExt(name).trim().toLowerCase();

let keyed: readonly TrackName[] = [];
let likes = new Map<string, TrackName[]>();

/** The likes under which a song stands. */
function likesOf(name: TrackName): readonly TrackName[] {
  if (keyed !== state.favoritesCache) {
    keyed = state.favoritesCache;
    likes = new Map();
    for (const liked of keyed) likes.set(songKey(liked), [...(likes.get(songKey(liked)) ?? []), liked]);
  }
  return likes.get(songKey(name)) ?? [];
}

export const isLikedSong = (name: TrackName) => likesOf(name).length > 0;

/** What has taken the heart away has to take all of them, or the song stays liked. */
export function toggleLike(name: TrackName): void {
  const toggle = window.KavoronSofort?.like ?? toggleFavorite;
  const liked = likesOf(name);
  for (const each of liked.length > 0 ? liked : [name]) void toggle(each);
}

export async function likeSongs(names: readonly TrackName[]): Promise<void> {
  const missing = names.filter((name) => !isLikedSong(name));
  if (missing.length === 0) {
    page.showToast(t('Schon alle in deinen Lieblingssongs ♥'));
    return;
  }
  const added = await likeAll(missing);
  // Without an answer they stay liked here, and are sent later.
  const failed = added < missing.length && !missing.every(isLikedSong);
  const text = failed
    ? 'Nicht alle Songs kamen in deine Lieblingssongs – versuch es noch einmal'
    : '♥ {0} Songs in deinen Lieblingssongs';
  page.showToast(tf(text, missing.length));
}
