/** What the server offers of the community's songs and albums, in the order that the user has chosen. */

import { state } from '../../core/page';
import { lacksRoute, type Reply, route } from '../../core/request';
import { perUser } from '../../core/session';
import { readText, writeText } from '../../core/storage';
import { createTurns } from '../../core/turns';
import type { UploadRecord } from '../../facades/music';
import { withList } from '../../server/replies';
import { UPLOAD, type UploadAlbumRecord, type UploadFeed } from './upload-records';
import { askUploads } from './upload-requests';

export const ORDERS = { hot: 'Angesagt', new: 'Neu', top: 'Beliebt' };
type Order = keyof typeof ORDERS;

export const isOrder = (text: string | null | undefined): text is Order => Object.hasOwn(ORDERS, text ?? '');

const ORDER_KEY = 'kavoron_uc_sort';
const stored = readText(ORDER_KEY);
let order: Order = isOrder(stored) ? stored : 'hot';

export const currentOrder = () => order;

/** Holds until the program ends; the order that the user chooses is also remembered. */
export function sortBy(wanted: Order, isChosen = false): void {
  order = wanted;
  if (isChosen) writeText(ORDER_KEY, order);
}

/** The cards name who has uploaded it. */
const OFFERED = { ...UPLOAD, uploader: 'object' } as const;

interface Offered {
  /** Undefined until an answer has come. */
  songs?: (Reply<UploadFeed> & { items: UploadRecord[] }) | undefined;
  albums: readonly UploadAlbumRecord[];
  /** The server is too old for uploads. */
  isMissing: boolean;
}

export const offered = perUser((): Offered => ({ albums: [], isMissing: false }));

const turn = createTurns();
let isLoading = false;

/** Says whether the answer counts, and no newer question has followed. */
export async function loadOffered(): Promise<boolean> {
  if (!state.currentAuthUser) return false;
  const mine = offered();
  const isCurrent = turn();
  isLoading = true;
  const [songs, albums] = await Promise.all([
    withList(askUploads<UploadFeed>(route`/api/uploads/feed?sort=${order}&limit=30`), 'items', OFFERED),
    withList(askUploads<{ items: UploadAlbumRecord[] }>('/api/albums/feed?limit=20'), 'items', OFFERED),
  ]);
  if (!isCurrent() || mine !== offered()) return false;
  isLoading = false;
  mine.isMissing = lacksRoute(songs);
  // Songs that show outlast an outage.
  if (mine.isMissing) mine.songs = undefined;
  else if (songs.ok || !mine.songs?.ok) mine.songs = songs;
  if (albums.ok) mine.albums = albums.items;
  return true;
}

/** Whether nobody has answered, and nobody is asked. */
export const isUnasked = () => !offered().songs && !isLoading;
