/** Which tracks the library shows, and in which order. */
import type { TrackName } from '../../../shared/records';
import { provide, state } from '../../core/page';
import { readText } from '../../core/storage';
import { createTurns } from '../../core/turns';
import type { LibraryFileRecord } from '../../server/library-operations';
import { sortInSteps } from './sort-in-steps';
import { trackDurationSeconds } from './track-facts';

export type LibraryMode = 'likes' | 'files';
export type SortField = 'date' | 'name' | 'duration';

declare module '../../core/page' {
  interface PageState {
    /** The tracks of the drawn rows. */
    libraryTracks: readonly TrackName[];
  }
}
provide(state, { libraryTracks: [] });

export const NEWEST_FIRST = { field: 'date', dir: -1 } as const;
export const MODE_KEY = 'kavoron_lib_mode';

/** What the user has chosen to see. */
export const wanted: {
  mode: LibraryMode;
  sort: Readonly<{ field: SortField; dir: 1 | -1 }>;
  /** Trimmed and in lower case. */
  query: string;
} = { mode: readText(MODE_KEY) === 'files' ? 'files' : 'likes', sort: NEWEST_FIRST, query: '' };

type Files = readonly LibraryFileRecord[];

/** The first one takes a moment, which the page's start can do without. */
let collator: Intl.Collator | undefined;
const byName = (a: LibraryFileRecord, b: LibraryFileRecord) => {
  collator ??= new Intl.Collator();
  return collator.compare(a.name, b.name);
};
const byDuration = (a: LibraryFileRecord, b: LibraryFileRecord) =>
  trackDurationSeconds(a) - trackDurationSeconds(b);
const byDate = (a: LibraryFileRecord, b: LibraryFileRecord) => (a.modified ?? 0) - (b.modified ?? 0);

async function sort(): Promise<Files> {
  const { libraryRawFiles, libraryMetaMap, favoritesCache } = state;
  const { field, dir } = wanted.sort;
  const files =
    wanted.mode === 'files'
      ? libraryRawFiles
      : // A song that was liked while streaming is in no list of files.
        favoritesCache.map((name) => libraryMetaMap.get(name) ?? { name });
  if (field === 'name') return sortInSteps(files, (a, b) => dir * byName(a, b));
  if (field === 'duration') return files.toSorted((a, b) => dir * byDuration(a, b));
  // Likes stand in the order of liking already.
  if (wanted.mode === 'likes') return dir === 1 ? files : files.toReversed();
  return files.toSorted((a, b) => dir * byDate(a, b));
}

/** The last sorted list, what it was made from, and its names in lower case once somebody has searched. */
let sorted: { from: readonly unknown[]; files: Promise<Files>; texts?: readonly string[] } | undefined;

const turn = createTurns();

/** The tracks to show; undefined when a newer call has come meanwhile. */
export async function filesToShow(): Promise<Files | undefined> {
  const isCurrent = turn();
  const { libraryRawFiles, favoritesCache } = state;
  const { mode, sort: order, query } = wanted;
  const from = [mode, order, libraryRawFiles, mode === 'likes' && favoritesCache];
  if (!sorted || from.some((value, index) => value !== sorted?.from[index])) sorted = { from, files: sort() };
  const list = sorted;
  const files = await list.files;
  if (!isCurrent()) return undefined;
  if (!query) return files;
  list.texts ??= files.map(({ name }) => name.toLowerCase());
  const { texts } = list;
  return files.filter((_, index) => texts[index]?.includes(query));
}
