/** The library that the page holds, and its copy on the device, from which the next start shows it at once. */
import type { TrackName } from '../../../shared/records';
import { isAndroid } from '../../core/host';
import { API, provide, state } from '../../core/page';
import { onUserChange } from '../../core/session';
import { readJson, writeJson } from '../../core/storage';
import { createReading } from '../../core/turns';
import type { LibraryFileRecord } from '../../server/library-operations';

declare module '../../core/page' {
  interface PageState {
    libraryRawFiles: readonly LibraryFileRecord[];
    libraryMetaMap: ReadonlyMap<TrackName, LibraryFileRecord>;
    /** Whether any list has come yet, be it an empty one. */
    libraryMetaLoaded: boolean;
  }
}
provide(state, {
  libraryRawFiles: [],
  libraryMetaMap: new Map<TrackName, LibraryFileRecord>(),
  libraryMetaLoaded: false,
});

const COPY_KEY = 'kavoron_library_cache_v1';
/** Writing more tracks than these would hold up the page, and soon not fit into the storage. */
export const MOST_COPIED = 20_000;

function isFile(value: unknown): value is LibraryFileRecord {
  return value instanceof Object && 'name' in value && typeof value.name === 'string';
}

/** The records in what came from the server or the storage, whatever that is. */
function filesIn(value: unknown): LibraryFileRecord[] {
  return Array.isArray(value) ? value.filter(isFile) : [];
}

/** Whose library the page holds. */
let owner: number | undefined;

const listeners = new Set<() => void>();

/** Calls back whenever the page holds other files. */
export function onLibraryChange(listener: () => void): void {
  listeners.add(listener);
}

/** Makes the files the page's library. */
export function applyLibraryFiles(files?: readonly LibraryFileRecord[], isLoaded = true): void {
  state.libraryRawFiles = filesIn(files);
  state.libraryMetaMap = new Map(state.libraryRawFiles.map((file) => [file.name, file]));
  state.libraryMetaLoaded = isLoaded;
  owner = state.currentAuthUser?.id;
  for (const listener of listeners) listener();
}

function forgetLibrary(): void {
  applyLibraryFiles([], false);
  toldAt = Number.NEGATIVE_INFINITY;
}
onUserChange(forgetLibrary);

const sameFile = (a: LibraryFileRecord, b: LibraryFileRecord | undefined) =>
  a.name === b?.name &&
  a.modified === b.modified &&
  a.size_mb === b.size_mb &&
  a.duration_s === b.duration_s &&
  a.duration_ms === b.duration_ms;

/** The signed-in user's files; undefined when the device holds none. The Android app keeps the library itself. */
export function loadLibraryCache(): LibraryFileRecord[] | undefined {
  const copy = isAndroid ? undefined : readJson(COPY_KEY);
  if (!(copy instanceof Object && 'user' in copy && 'files' in copy)) return undefined;
  const userId = state.currentAuthUser?.id;
  return userId === undefined || copy.user === userId ? filesIn(copy.files) : undefined;
}

/** A library that is too large for the storage leaves the former copy. */
export function saveLibraryCache(files: readonly LibraryFileRecord[]): void {
  if (isAndroid || files.length > MOST_COPIED) return;
  writeJson(COPY_KEY, { user: state.currentAuthUser?.id ?? null, at: Date.now(), files });
}

/** Shows the device's copy until the server has answered, and nothing that belongs to somebody else. */
export function takeLibraryCopy(): void {
  if (owner !== state.currentAuthUser?.id) forgetLibrary();
  const copy = state.libraryMetaLoaded ? undefined : loadLibraryCache();
  if (copy?.length) applyLibraryFiles(copy);
}

/** When the server last told the library. */
let toldAt = Number.NEGATIVE_INFINITY;
const FRESH = 60_000;

/** Whether another device can hardly have changed the library yet. */
export const isLibraryFresh = () => performance.now() - toldAt < FRESH;

function take(answer: readonly LibraryFileRecord[]): void {
  toldAt = performance.now();
  const [held, files] = [state.libraryRawFiles, filesIn(answer)];
  const isSame = held.length === files.length && held.every((file, index) => sameFile(file, files[index]));
  if (isSame && state.libraryMetaLoaded) return;
  applyLibraryFiles(files);
  saveLibraryCache(files);
}

/** Asks the server for the library; when the answer is good, the page holds it. */
export const fetchLibrary = createReading(
  () => (isAndroid ? API.localLibrary() : API.library()),
  ({ files }) => take(files),
);

/** Loads the library once for modules that need only the records. */
export async function ensureLibraryMeta(force = false): Promise<void> {
  if (force || !state.libraryMetaLoaded) await fetchLibrary().catch(() => {});
}
