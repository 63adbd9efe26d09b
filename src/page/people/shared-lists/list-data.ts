/** What the page knows of the open list, and the votes in it. */
import { type Reply, type ReplyRecord, route } from '../../core/request';
import { listOf } from '../../server/replies';
import { askLists, complain } from './list-requests';
import {
  type Member,
  type PartyState,
  type SharedListInfo,
  type SharedListReply,
  type SharedListTrack,
  TRACK,
  type Vote,
} from './shared-list-records';
import { byVotes } from './vote-order';

export interface ListData {
  readonly id: number;
  /** Undefined until the server has told it. */
  readonly info: SharedListInfo | undefined;
  readonly members: readonly Member[];
  /** In the order of the votes. */
  readonly tracks: readonly SharedListTrack[];
  /** The list's party, as of the last answer. */
  readonly party: PartyState | undefined;
  /** A quiet one leaves everything as it is when the server doesn't answer. */
  refresh(isQuiet?: boolean): Promise<void>;
  /** Votes, or takes the same vote back. */
  vote(trackId: number, wanted: Vote): Promise<void>;
  /** Asks for a change and shows it; says whether it worked. */
  change<Fields>(action: string, json: object): Promise<Reply<Fields>>;
}

interface Listeners {
  changed(): void;
  /** The list can't be shown. */
  lost(reply: ReplyRecord): void;
  /** Aborts when nobody looks at the list any more. */
  closed: AbortSignal;
}

export function createListData(id: number, { changed, lost, closed }: Listeners): ListData {
  let data: Partial<SharedListReply> = {};
  /** Answers that were asked for before the one that shows are out of date, and so are those from before a vote. */
  let [asked, taken] = [0, 0];
  /** What was voted for last, while the server hasn't agreed yet, and the end of that question. */
  const votes = new Map<number, { vote: Vote; sent: Promise<void> }>();

  const path = (action = '') => route`/api/gp/${id}` + (action && `/${action}`);

  async function refresh(isQuiet = false): Promise<void> {
    asked += 1;
    const number = asked;
    const reply = await askLists<SharedListReply>(path());
    if (closed.aborted || number < taken) return;
    if (!reply.ok || !reply.list) {
      if (!isQuiet) lost(reply);
    } else if (number === taken) {
      // A vote came between.
      if (number === asked) await refresh(isQuiet);
    } else {
      taken = number;
      data = { ...reply, tracks: listOf(reply.tracks, TRACK) };
      changed();
    }
  }

  async function sendVote(trackId: number, vote: Vote, former: Promise<void> | undefined): Promise<void> {
    await former;
    const reply = await askLists<{ track: SharedListTrack }>(path('vote'), {
      json: { track_id: trackId, v: vote },
    });
    if (closed.aborted) return;
    if (!reply.ok) return complain(reply);
    taken = asked;
    const tracks = (data.tracks ?? []).map((track) =>
      track.id === trackId ? { ...track, ...reply.track } : track,
    );
    data = { ...data, tracks: tracks.toSorted(byVotes) };
    changed();
  }

  return {
    id,
    get info() {
      return data.list;
    },
    get members() {
      return listOf(data.list?.members, { id: 'number', name: 'string' });
    },
    get tracks() {
      return data.tracks ?? [];
    },
    get party() {
      return data.party;
    },
    refresh,
    async vote(trackId, wanted) {
      const open = votes.get(trackId);
      const current = open?.vote ?? data.tracks?.find((track) => track.id === trackId)?.my_vote;
      const vote = current === wanted ? 0 : wanted;
      const sent = sendVote(trackId, vote, open?.sent);
      const mine = { vote, sent };
      votes.set(trackId, mine);
      await sent;
      if (votes.get(trackId) === mine) votes.delete(trackId);
    },
    async change<Fields>(action: string, json: object) {
      const reply = await askLists<Fields>(path(action), { json });
      if (closed.aborted) return reply;
      if (reply.ok) await refresh();
      else complain(reply);
      return reply;
    },
  };
}
