/** The user's own picture or video, which stays on this device, and there is theirs alone. */
import { assign } from '../../../shared/assign';
import { state } from '../../core/page';
import { onUserChange } from '../../core/session';
import { readText, writeText } from '../../core/storage';
import { createTurns } from '../../core/turns';

interface StoredFile {
  blob: Blob;
  /** Its media type. */
  type: string;
  name: string;
}

interface OwnFile {
  /** By which the page shows it. */
  address: string;
  isVideo: boolean;
  name: string;
}

const FILES = 'files';
const FIRST = 'wall';
/** Whose file lies under the first key, once somebody else has come to this device. */
const OWNER_KEY = 'kavoron_wallpaper_owner';
onUserChange((formerId) => {
  if (readText(OWNER_KEY) === null) writeText(OWNER_KEY, formerId);
});

function keyOfUser(): string {
  const id = String(state.currentAuthUser?.id);
  return (readText(OWNER_KEY) ?? id) === id ? FIRST : `${FIRST} ${id}`;
}

const answerOf = <Result>(request: IDBRequest<Result>): Promise<Result> =>
  new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });

const isVideo = (type: string) => type.startsWith('video');

let database: Promise<IDBDatabase> | undefined;
let own: OwnFile | null = null;

async function openDatabase(): Promise<IDBDatabase> {
  const opening = indexedDB.open('kavoron_wallpaper', 1);
  opening.onupgradeneeded = () => opening.result.createObjectStore(FILES);
  return answerOf(opening);
}

async function files(mode: IDBTransactionMode): Promise<IDBObjectStore> {
  database ??= openDatabase();
  try {
    return (await database).transaction(FILES, mode).objectStore(FILES);
  } catch (failure) {
    database = undefined;
    throw failure;
  }
}

export const ownFile = (): OwnFile | null => own;

const turn = createTurns();

/** Brings up to date what `ownFile` answers; while nobody is signed in there is none. */
export async function loadFile(): Promise<void> {
  const isNewest = turn();
  const key = keyOfUser();
  let stored: StoredFile | undefined;
  try {
    if (state.currentAuthUser) stored = await answerOf((await files('readonly')).get(key));
  } catch {
    // Without a database there is no file.
  }
  if (!isNewest()) return;
  if (own) URL.revokeObjectURL(own.address);
  own = stored
    ? {
        address: URL.createObjectURL(stored.blob),
        isVideo: isVideo(stored.type),
        name: stored.name,
      }
    : null;
}

async function tryVideo(address: string): Promise<void> {
  const video = document.createElement('video');
  try {
    await new Promise((resolve, reject) => {
      assign(video, { onloadeddata: resolve, onerror: reject, preload: 'auto', src: address });
    });
    // Of a film whose pictures can't be decoded there is still the sound.
    if (!video.videoWidth) throw new Error('There is no picture');
  } finally {
    video.removeAttribute('src');
    video.load();
  }
}

/** Whether the page can show a file: it may be broken, or of a kind that this device can't decode. */
export async function canShow(file: File): Promise<boolean> {
  const address = URL.createObjectURL(file);
  try {
    if (isVideo(file.type)) await tryVideo(address);
    else await assign(new Image(), { src: address }).decode();
    return true;
  } catch {
    return false;
  } finally {
    URL.revokeObjectURL(address);
  }
}

/** Replaces the user's former file; fails when the device has no room for it. */
export async function storeFile(file: File): Promise<void> {
  const key = keyOfUser();
  const stored: StoredFile = { blob: file, type: file.type, name: file.name };
  const store = await files('readwrite');
  await new Promise<void>((resolve, reject) => {
    // The request succeeds before the disk has the bytes.
    store.transaction.oncomplete = () => resolve();
    store.transaction.onabort = () => reject(store.transaction.error);
    store.put(stored, key);
  });
}

export async function deleteFile(): Promise<void> {
  const key = keyOfUser();
  try {
    await answerOf((await files('readwrite')).delete(key));
  } catch {
    // What is still there shows again.
  }
}
