/**
 * Takes accepted songs into the queue. The server gives each song out once, by a claim. Until the song is in the queue, its
 * claim lies on the device: neither a lost answer nor a restart loses a song, and none gets in twice.
 */
import { assign } from '../../../shared/assign';
import type { TrackName } from '../../../shared/records';
import { page, state } from '../../core/page';
import { isNoNews, route } from '../../core/request';
import { perUser } from '../../core/session';
import { readJson, writeJson, writeText } from '../../core/storage';
import { tf } from '../../core/text';
import { refreshLibrary } from '../../music/library/refresh-library';
import { ownQueue } from '../../player/playback/sources';
import { enqueue, shownPlace } from '../../player/queue/change-queue';
import type { SongRequest, SongRequestState } from './request-records';
import { askStream, songRequests } from './request-state';

interface Claim {
  id: number;
  title: string;
  /** "next", or any other word for the queue's end. */
  mode?: string | undefined;
  /** The song that the server has given out; missing until it has answered. */
  filename?: TrackName | undefined;
  /** Nobody knows whether the server has given the song out: its answer got lost. */
  isLost?: boolean;
}

const isClaim = (value: unknown): value is Claim =>
  value instanceof Object && 'id' in value && 'title' in value;

const claims = perUser(() => {
  const key = `kavoron_stream_claims_${state.currentAuthUser?.id}`;
  const stored = readJson(key);
  return {
    key,
    // The program may have ended before the server answered.
    open: [stored]
      .flat()
      .filter(isClaim)
      .map((claim): Claim => ({ ...claim, isLost: true })),
    /** Those whose songs are queued: a list that was asked for before may still hold them. */
    done: new Set<number>(),
    /** Those of which the user knows that they have to wait. */
    told: new Set<number>(),
    isRunning: false,
  };
});
type Claims = ReturnType<typeof claims>;

function store({ key, open }: Claims): void {
  if (open.length > 0) writeJson(key, open);
  else writeText(key, null);
}

function drop(mine: Claims, claim: Claim): void {
  mine.open = mine.open.filter((other) => other !== claim);
  store(mine);
}

/** Has the server give the song out. */
async function ask(mine: Claims, claim: Claim, list: SongRequestState): Promise<void> {
  const reply = await askStream<{ filename: TrackName; mode: string }>(
    route`/api/stream/requests/${claim.id}/claim`,
    { json: {} },
  );
  const { ok, filename, mode } = reply;
  const isSame = ({ id }: SongRequest) => id === claim.id;
  // Given out before, it is refused now, and stands among the queued ones.
  const given = claim.isLost && list.history?.find((wish) => isSame(wish) && wish.status === 'queued');
  if (ok && filename) assign(claim, { filename, mode });
  else if (isNoNews(reply)) claim.isLost = true;
  else if (given) assign(claim, { filename: given.filename });
  // The list may be older than what became of the lost claim: the next one tells. Others it brings back if need be.
  else if (!claim.isLost || !list.requests.some(isSame)) drop(mine, claim);
  store(mine);
}

/** The queue changes at once; what follows, such as the song's first sound, may take its time. */
function putIntoQueue(name: TrackName, place: 'next' | 'end'): boolean {
  const count = () => ownQueue().currentQueue.filter((queued) => queued === name).length;
  const before = count();
  enqueue(name, place).catch((failure) => console.warn('Streaming: Warteschlange', failure));
  return count() > before;
}

function queue(mine: Claims, claim: Claim, filename: TrackName): void {
  const place = claim.mode === 'next' ? 'next' : 'end';
  if (putIntoQueue(filename, place)) {
    mine.done.add(claim.id);
    drop(mine, claim);
    const isNext = shownPlace(place) === 'next';
    page.showToast(tf(isNext ? '▶ Als Nächstes: {0}' : '＋ In der Warteschlange: {0}', claim.title));
  } else if (!mine.told.has(claim.id)) {
    mine.told.add(claim.id);
    page.showToast(tf('„{0}“ kommt in die Warteschlange, sobald es geht', claim.title));
  }
}

function noteAccepted(mine: Claims, requests: readonly SongRequest[]): void {
  for (const { id, status, filename, title } of requests) {
    const isKnown = mine.done.has(id) || mine.open.some((claim) => claim.id === id);
    if (status !== 'accepted' || !filename || isKnown) continue;
    mine.open.push({ id, title: title || filename, mode: songRequests().places.get(id) });
  }
}

/**
 * Goes on with all claims, one after another, so that the songs keep their order. Without a new list from the server it
 * only queues what was given out.
 */
export async function claimReady(list?: SongRequestState): Promise<void> {
  const mine = claims();
  if (list) noteAccepted(mine, list.requests);
  if (mine.isRunning || mine.open.length === 0) return;
  mine.isRunning = true;
  store(mine);
  if (list) void refreshLibrary(false);
  for (const claim of [...mine.open]) {
    if (list && !claim.filename) await ask(mine, claim, list);
    // Somebody else may have signed in meanwhile.
    if (mine !== claims()) return;
    if (claim.filename) queue(mine, claim, claim.filename);
  }
  mine.isRunning = false;
}
