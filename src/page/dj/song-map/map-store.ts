/** Keeps song maps on the device. Where that doesn't work they are made anew after each start. */
import type { TrackName } from '../../../shared/records';
import type { SongMapRecord } from '../../facades/dj';

const MAPS = 'maps';

const answerOf = <Result>(request: IDBRequest<Result>): Promise<Result> =>
  new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });

let database: Promise<IDBDatabase> | undefined;

async function openDatabase(): Promise<IDBDatabase> {
  const opening = indexedDB.open('kavoron_songmap', 1);
  opening.onupgradeneeded = () => opening.result.createObjectStore(MAPS);
  return answerOf(opening);
}

async function use<Result>(
  mode: IDBTransactionMode,
  work: (maps: IDBObjectStore) => IDBRequest<Result>,
): Promise<Result | undefined> {
  database ??= openDatabase();
  try {
    return await answerOf(work((await database).transaction(MAPS, mode).objectStore(MAPS)));
  } catch {
    return undefined;
  }
}

export const readMap = (name: TrackName): Promise<SongMapRecord | undefined> =>
  use('readonly', (maps) => maps.get(name));

export function storeMap(map: SongMapRecord): void {
  void use('readwrite', (maps) => maps.put(map, map.name));
}

export function deleteMap(name: TrackName): void {
  void use('readwrite', (maps) => maps.delete(name));
}

export function deleteAllMaps(): void {
  void use('readwrite', (maps) => maps.clear());
}
