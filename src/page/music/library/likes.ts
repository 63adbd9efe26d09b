/** The liked songs: the account's playlist "Favoriten", in the order of liking. */
import type { TrackName } from '../../../shared/records';
import { haptic } from '../../core/haptic';
import { page, provide, state } from '../../core/page';
import { readJson, writeJson } from '../../core/storage';
import { t } from '../../core/text';
import { MOST_COPIED } from './library-copy';
import { changeTracks, heldTracks, holdTracks, onTracksChange, readTracks, shownTracks } from './track-lists';

declare module '../../core/page' {
  interface PageState {
    /** Each change puts another list in its place. */
    favoritesCache: readonly TrackName[];
  }
}
provide(state, { favoritesCache: [] });

export const FAVORITES_PLAYLIST_NAME = 'Favoriten';

/** What anybody's playlist is called on the screen: the likes in the user's language, the others as their owners say. */
export const playlistTitle = (name: string): string => (name === FAVORITES_PLAYLIST_NAME ? t(name) : name);

const COPY_KEY = 'kavoron_likes_cache_v1';
const CHUNK = 250;

/** Whether the page holds any list of likes, be it an empty one. */
export const likesLoaded = () => heldTracks(FAVORITES_PLAYLIST_NAME) !== undefined;

let names: ReadonlySet<TrackName> = new Set();
const listeners = new Set<() => void>();

/** Calls back whenever a song was liked or unliked, here or on another device. */
export function onLikesChange(listener: () => void): void {
  listeners.add(listener);
}

onTracksChange((list) => {
  if (list !== FAVORITES_PLAYLIST_NAME) return;
  state.favoritesCache = shownTracks(list);
  names = new Set(state.favoritesCache);
  saveSoon();
  for (const listener of listeners) listener();
});

/** Whether the likes list the song by this very name; `isLikedSong` says whether it is liked at all. */
export const isFavorite = (name: TrackName) => names.has(name);

/** Somebody who likes one song after the other has the copy written once. */
const SAVE_DELAY = 1000;
let saving: ReturnType<typeof setTimeout> | undefined;

function saveSoon(): void {
  clearTimeout(saving);
  saving = setTimeout(saveLikesCopy, SAVE_DELAY);
}

function saveLikesCopy(): void {
  const { favoritesCache: tracks, currentAuthUser: user } = state;
  if (user && likesLoaded() && tracks.length <= MOST_COPIED) writeJson(COPY_KEY, { user: user.id, tracks });
}

/** Takes the likes that the device remembers, until the server has answered. */
export function loadLikesCopy(): void {
  const copy = likesLoaded() ? undefined : readJson(COPY_KEY);
  if (!(copy instanceof Object && 'user' in copy && 'tracks' in copy && Array.isArray(copy.tracks))) return;
  if (copy.user !== state.currentAuthUser?.id) return;
  holdTracks(
    FAVORITES_PLAYLIST_NAME,
    copy.tracks.filter((name) => typeof name === 'string'),
  );
}

/** Brings the likes up to date and says whether the server answered well; if not, they stay as they are. */
export async function refreshFavoritesCache(): Promise<boolean> {
  const { ok } = await readTracks(FAVORITES_PLAYLIST_NAME);
  return ok;
}

/** Likes or unlikes a song. The list changes at once, and back when the server refuses. */
export async function toggleFavorite(name: TrackName): Promise<void> {
  haptic();
  const change = isFavorite(name) ? { remove: name } : { add: [name] };
  const { ok, error, unanswered } = await changeTracks({ list: FAVORITES_PLAYLIST_NAME, ...change });
  if (ok || unanswered) return;
  page.showToast(error ?? t('Das hat nicht geklappt – deine Lieblingssongs sind unverändert'));
}

/**
 * Likes many songs, in the order given, and says how many came through: a refused piece ends it.
 * `onProgress` hears how many were liked so far.
 */
export async function likeAll(
  tracks: readonly TrackName[],
  onProgress: (done: number) => void = () => {},
): Promise<number> {
  let done = 0;
  while (done < tracks.length) {
    const chunk = tracks.slice(done, done + CHUNK);
    const { ok } = await changeTracks({ list: FAVORITES_PLAYLIST_NAME, add: chunk });
    if (!ok) break;
    done += chunk.length;
    onProgress(done);
  }
  return done;
}
