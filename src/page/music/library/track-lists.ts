/**
 * The tracks of the account's playlists, the likes among them, as the user wants them: what the server last told, with the
 * changes on it that the server has yet to answer.
 */
import type { TrackName } from '../../../shared/records';
import { API } from '../../core/page';
import type { ReplyRecord } from '../../core/request';
import { onUserChange } from '../../core/session';
import { createReading, sameUser } from '../../core/turns';
import { changesOf } from '../../server/changes';

type Tracks = readonly TrackName[];
type TracksReply = Awaited<ReturnType<typeof API.getPlaylistTracks>>;

/** Adds tracks at the end, takes one out, or gives all of them a new order. */
type ListChange = { list: string } & ({ add: Tracks } | { remove: TrackName } | { order: Tracks });

/** The tracks after the change; the same list when it is made already. */
function apply(tracks: Tracks, change: ListChange): Tracks {
  if ('remove' in change) {
    return tracks.includes(change.remove) ? tracks.filter((track) => track !== change.remove) : tracks;
  }
  const held = new Set(tracks);
  if ('add' in change) {
    const added = change.add.filter((track) => !held.has(track));
    return added.length > 0 ? [...tracks, ...added] : tracks;
  }
  // What has left the list meanwhile stays away, and what has come stands at the end.
  const known = new Set(change.order);
  const ordered = [
    ...change.order.filter((track) => held.has(track)),
    ...tracks.filter((track) => !known.has(track)),
  ];
  return isSame(ordered, tracks) ? tracks : ordered;
}

const isSame = (one: Tracks, other: Tracks) =>
  one.length === other.length && one.every((track, index) => track === other[index]);

interface TrackList {
  /** As the server has it; undefined until that is known. */
  told: Tracks | undefined;
  shown: Tracks;
}
const lists = new Map<string, TrackList>();
const listeners = new Set<(list: string) => void>();

/** Calls back whenever a list has come, or shows other tracks. */
export function onTracksChange(listener: (list: string) => void): void {
  listeners.add(listener);
}

function tell(list: string): void {
  for (const listener of listeners) listener(list);
}

/** The tracks as the user wants them; each change puts another list in their place. */
export const shownTracks = (list: string): Tracks => lists.get(list)?.shown ?? [];

/** The same, but undefined as long as nobody has told what else the list holds. */
export const heldTracks = (list: string): Tracks | undefined =>
  lists.get(list)?.told ? shownTracks(list) : undefined;

const openChanges = (name: string) => changes.open().filter(({ list }) => list === name);

/** Takes what the server has told, or what the device remembers of that. */
export function holdTracks(name: string, told: Tracks | undefined): void {
  const former = lists.get(name);
  const tracks = openChanges(name).reduce(apply, told ?? []);
  const isOther = !former || !isSame(tracks, former.shown);
  lists.set(name, { told, shown: isOther ? tracks : former.shown });
  if (isOther || !former.told) tell(name);
}

onUserChange(() => {
  const names = [...lists.keys()];
  lists.clear();
  names.forEach(tell);
});

const isSingle = (change: ListChange) => 'remove' in change || ('add' in change && change.add.length === 1);

const changes = changesOf<ListChange>('tracks', {
  touches(change) {
    const tracks = 'add' in change ? change.add : 'remove' in change ? [change.remove] : [''];
    return tracks.map((track) => `${change.list}\n${track}`);
  },
  async send(change) {
    const isTheirs = sameUser();
    const reply = await ('order' in change ? sendOrder(change.list, isTheirs) : sendTracks(change));
    return reply.unanswered && isTheirs() && (await isMade(change)) ? { ok: true } : reply;
  },
  update(change, done) {
    const told = lists.get(change.list)?.told;
    holdTracks(change.list, told && done ? apply(told, change) : told);
  },
  merge(waiting, later) {
    return 'order' in later || (isSingle(waiting) && isSingle(later)) ? later : undefined;
  },
});

function sendTracks(change: ListChange): Promise<ReplyRecord> {
  const { list } = change;
  if ('remove' in change) return API.removeFromPlaylist(list, change.remove);
  const [track = '', ...more] = 'add' in change ? change.add : [];
  return more.length > 0
    ? API.addTracksToPlaylistBulk(list, [track, ...more])
    : API.addToPlaylist(list, track);
}

/** Only whole lists can be sent, so it looks first what another device has changed. */
async function sendOrder(list: string, isTheirs: () => boolean): Promise<ReplyRecord> {
  const found = await askTracks(list);
  if (!found.ok) return found;
  if (!isTheirs()) return { ok: false, unanswered: true };
  const sent = openChanges(list);
  const wanted = sent.reduce(apply, found.tracks as Tracks);
  const { result, changed } = await changes.during<ReplyRecord>(async () =>
    // An earlier order may have taken this one along.
    wanted === found.tracks ? { ok: true } : API.setPlaylistTracks(list, wanted),
  );
  if (result.ok) holdTracks(list, wanted);
  // What the user has changed meanwhile may have come first, and be overwritten.
  for (const change of [...changed, ...openChanges(list)]) {
    if (change.list === list && !('order' in change) && !sent.includes(change)) void changes.make(change);
  }
  return result;
}

/** How long the server may take to say what has become of a change. */
const LONGEST_LOOK = 10_000;

/** Without an answer the server may have made the change all the same: the list tells. */
async function isMade(change: ListChange): Promise<boolean> {
  const late = new Promise<undefined>((resolve) => setTimeout(resolve, LONGEST_LOOK, undefined));
  const found = await Promise.race([API.getPlaylistTracks(change.list), late]);
  return found?.ok === true && apply(found.tracks, change) === found.tracks;
}

/** The server's tracks, with what the user has changed while it answered. */
async function askTracks(name: string): Promise<TracksReply> {
  const { result, changed } = await changes.during(() => API.getPlaylistTracks(name));
  const newer = changed.filter(({ list }) => list === name);
  return { ...result, tracks: [...newer.reduce(apply, result.tracks as Tracks)] };
}

const readings = new Map<string, () => Promise<TracksReply>>();

/** Asks the server, and says what it answered; on a failure everything stays as it was. */
export function readTracks(list: string): Promise<TracksReply> {
  const reading =
    readings.get(list) ??
    createReading(
      () => askTracks(list),
      ({ tracks }) => holdTracks(list, tracks),
    );
  readings.set(list, reading);
  return reading();
}

/** Shows a change at once, and completes when the server has answered. */
export const changeTracks = changes.make;

/** Completes when no change of these lists is on its way any more; false when some got no answer. */
export const tracksSent = (names: readonly string[]) => changes.sent(({ list }) => names.includes(list));
