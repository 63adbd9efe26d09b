/** The user's own picture or video, which stays on this device. */
import { assign } from '../../../shared/assign';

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
const ONLY = 'wall';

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

/** Brings up to date what `ownFile` answers. */
export async function loadFile(): Promise<void> {
  let stored: StoredFile | undefined;
  try {
    stored = await answerOf<StoredFile | undefined>((await files('readonly')).get(ONLY));
  } catch {
    // Without a database there is no file.
  }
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

/** Replaces the former file; fails when the device has no room for it. */
export async function storeFile(file: File): Promise<void> {
  const stored: StoredFile = { blob: file, type: file.type, name: file.name };
  const store = await files('readwrite');
  await new Promise<void>((resolve, reject) => {
    // The request succeeds before the disk has the bytes.
    store.transaction.oncomplete = () => resolve();
    store.transaction.onabort = () => reject(store.transaction.error);
    store.put(stored, ONLY);
  });
}

export async function deleteFile(): Promise<void> {
  try {
    await answerOf((await files('readwrite')).delete(ONLY));
  } catch {
    // What is still there shows again.
  }
}
