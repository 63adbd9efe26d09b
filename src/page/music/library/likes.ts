/** The liked songs: the account's playlist "Favoriten", in the order of liking. */
import type { TrackName } from '../../../shared/records';
import { isStreamName } from '../../../shared/track-name';
import { haptic } from '../../core/haptic';
import { API, page, provide, state } from '../../core/page';
import type { ReplyRecord } from '../../core/request';
import { onUserChange } from '../../core/session';
import { readJson, writeJson } from '../../core/storage';
import { t } from '../../core/text';
import { createTurns, sameUser } from '../../core/turns';
import type { LibraryFileRecord } from '../../server/library-files';
import { byId } from '../../ui/markup/elements';
import { MOST_COPIED } from './library-copy';

declare module '../../core/page' {
  interface PageState {
    /** Each change puts another list in its place. */
    favoritesCache: readonly TrackName[];
  }
}
provide(state, { favoritesCache: [] });

export const FAVORITES_PLAYLIST_NAME = 'Favoriten';

const COPY_KEY = 'kavoron_likes_cache_v1';
const CHUNK = 250;

/** Whether the page holds any list of likes, be it an empty one. */
let loaded = false;
export const likesLoaded = () => loaded;

let names: ReadonlySet<TrackName> = new Set();
const listeners = new Set<() => void>();

/** Calls back whenever a song was liked or unliked, here or on another device. */
export function onLikesChange(listener: () => void): void {
  listeners.add(listener);
}

function setLikes(tracks: readonly TrackName[]): void {
  state.favoritesCache = tracks;
  names = new Set(tracks);
  for (const listener of listeners) listener();
}

export const isFavorite = (name: TrackName) => names.has(name);

export const isMissingInLikes = ({ name }: LibraryFileRecord) => !isStreamName(name) && !isFavorite(name);

/** The user's own files that are not liked yet, the oldest first. */
export function filesMissingInLikes(): TrackName[] {
  return state.libraryRawFiles
    .filter(isMissingInLikes)
    .toSorted((a, b) => (a.modified ?? 0) - (b.modified ?? 0))
    .map(({ name }) => name);
}

function apply(tracks: unknown): void {
  loaded = true;
  setLikes(Array.isArray(tracks) ? tracks.filter((name) => typeof name === 'string') : []);
}

/** The list that the device's copy holds. */
let copied: readonly TrackName[] | undefined;

function saveLikesCopy(): void {
  const { favoritesCache: tracks, currentAuthUser: user } = state;
  if (tracks === copied || !user || tracks.length > MOST_COPIED) return;
  writeJson(COPY_KEY, { user: user.id, tracks });
  copied = tracks;
}

/** Takes the likes that the device remembers, until the server has answered. */
export function loadLikesCopy(): void {
  const copy = loaded ? undefined : readJson(COPY_KEY);
  const userId = state.currentAuthUser?.id;
  if (copy instanceof Object && 'user' in copy && 'tracks' in copy && copy.user === userId)
    apply(copy.tracks);
}

onUserChange(() => {
  loaded = false;
  setLikes([]);
});

const turn = createTurns();
let changes = 0;
let lastChange: Promise<unknown> = Promise.resolve();

/** Sends one change after the other, so that the last click wins, and none for a user who has gone. */
export function changeInTurn(send: () => Promise<ReplyRecord>): Promise<ReplyRecord> {
  const isTheirs = sameUser();
  changes++;
  const answer = lastChange.then(() => (isTheirs() ? send() : { ok: false }));
  lastChange = answer.catch(() => {});
  return answer;
}

/** Brings the likes up to date and says whether the server answered well; if not, they stay as they are. */
export async function refreshFavoritesCache(): Promise<boolean> {
  const isCurrent = turn();
  await lastChange;
  const before = changes;
  const { ok, tracks } = await API.getPlaylistTracks(FAVORITES_PLAYLIST_NAME);
  // What the user changed meanwhile is newer than this answer.
  if (!ok || !isCurrent() || before !== changes) return ok;
  const { favoritesCache: held } = state;
  const isSame = tracks.length === held.length && held.every((name, index) => name === tracks[index]);
  if (!loaded || !isSame) apply(tracks);
  saveLikesCopy();
  return true;
}

/** Likes or unlikes a song. The list changes at once, and back when the server refuses. */
export async function toggleFavorite(name: TrackName): Promise<void> {
  haptic();
  const isTheirs = sameUser();
  const place = state.favoritesCache.indexOf(name);
  const without = () => state.favoritesCache.filter((liked) => liked !== name);
  setLikes(place < 0 ? [...state.favoritesCache, name] : without());
  const operation = place < 0 ? API.addToPlaylist : API.removeFromPlaylist;
  const { ok, error } = await changeInTurn(() => operation(FAVORITES_PLAYLIST_NAME, name));
  if (!isTheirs()) return;
  if (!ok) {
    setLikes(place < 0 ? without() : state.favoritesCache.toSpliced(place, 0, name));
    page.showToast(error ?? t('Das hat nicht geklappt – deine Lieblingssongs sind unverändert'));
  }
  showInPlaylists();
}

function showInPlaylists(): void {
  if (byId('view-playlists').classList.contains('active')) void page.refreshPlaylists?.();
  page.renderSidebarPlaylistPin?.();
}

/**
 * Likes many songs, in the order given, and says how many came through: a refused piece ends it.
 * `onProgress` hears how many were liked so far.
 */
export async function likeAll(
  tracks: readonly TrackName[],
  onProgress: (done: number) => void = () => {},
): Promise<number> {
  const isTheirs = sameUser();
  let done = 0;
  while (done < tracks.length) {
    const chunk = tracks.slice(done, done + CHUNK);
    const { ok } = await changeInTurn(() => API.addTracksToPlaylistBulk(FAVORITES_PLAYLIST_NAME, chunk));
    if (!isTheirs()) return done;
    if (!ok) break;
    done += chunk.length;
    onProgress(done);
  }
  setLikes([...state.favoritesCache, ...tracks.slice(0, done).filter((name) => !isFavorite(name))]);
  showInPlaylists();
  return done;
}
