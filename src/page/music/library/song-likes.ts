/** Likes songs wherever they are found. Whether one is liked, the likes tell, as a stream or as a file of the same name. */
import type { TrackName } from '../../../shared/records';
import { isStreamName, stripExt } from '../../../shared/track-name';
import { page, state } from '../../core/page';
import { t, tf } from '../../core/text';
import type { LibraryFileRecord } from '../../server/library-operations';
import { isFavorite, likeAll, toggleFavorite } from './likes';

/** Made once for each name: with many thousand likes each new heart would take longer than a frame. */
const keys = new Map<TrackName, string>();

/** What a file and a stream of the same song have in common. */
export function songKey(name: TrackName): string {
  const known = keys.get(name);
  if (known !== undefined) return known;
  const key = stripExt(name).trim().toLowerCase();
  keys.set(name, key);
  return key;
}

let keyed: readonly TrackName[] = [];
let likedKeys: ReadonlySet<string> = new Set();

export function isLikedSong(name: TrackName): boolean {
  if (keyed !== state.favoritesCache) {
    keyed = state.favoritesCache;
    likedKeys = new Set(keyed.map(songKey));
  }
  return likedKeys.has(songKey(name));
}

/** Whether the file's song isn't liked; for most files their own names tell, which is quicker. */
export const isMissingInLikes = ({ name }: LibraryFileRecord) =>
  !isStreamName(name) && !isFavorite(name) && !isLikedSong(name);

/** The user's own files whose songs are not liked yet, the oldest first. */
export function filesMissingInLikes(): TrackName[] {
  return state.libraryRawFiles
    .filter(isMissingInLikes)
    .toSorted((a, b) => (a.modified ?? 0) - (b.modified ?? 0))
    .map(({ name }) => name);
}

/** Unliking takes away all names under which the song is liked, or it would stay. */
export function toggleLike(name: TrackName): void {
  const liked = state.favoritesCache.filter((other) => songKey(other) === songKey(name));
  for (const each of liked.length > 0 ? liked : [name]) void toggleFavorite(each);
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
