/** What the server tells of playlists that friends share, and of the parties in them. */
import type { TrackName } from '../../../shared/records';

export interface SharedListSummary {
  id: number;
  name: string;
  track_count: number;
  members: readonly unknown[];
  party_live: boolean;
}

export interface SharedListInvite {
  list_id: number;
  name: string;
  /** Who invites. */
  by: string;
}

export interface SharedListsReply {
  lists: readonly SharedListSummary[];
  invites: readonly SharedListInvite[];
}

export interface Member {
  id: number;
  name: string;
}

export interface SharedListInfo {
  name: string;
  is_owner: boolean;
  members: readonly Member[];
  invited: readonly Pick<Member, 'id'>[];
}

export type Vote = 1 | 0 | -1;

/** A song as it lies in the library of whoever added it. */
interface ListedSong {
  id: number;
  track: TrackName;
  title: string;
  artist: string;
  added_by_name: string;
}

/** What a song must have in a list. Without a title, it goes by its file's name. */
export const TRACK = {
  id: 'number',
  track: 'string',
  added_by_name: 'string',
  score: 'number',
} as const;

export interface SharedListTrack extends ListedSong {
  playable: boolean;
  /** Votes for the song less those against it, and the votes for it alone. */
  score: number;
  up: number;
  my_vote: Vote;
  /** Whether the user added it. */
  mine: boolean;
  /** Grows with the time of adding. */
  added?: number;
}

export interface PartyTrack extends ListedSong {
  /** Paths on the server; a song may have no picture. */
  stream: string;
  art?: string | null;
  /** Seconds. */
  duration: number;
}

export interface PartyState {
  live: boolean;
  track?: PartyTrack | null;
  /** Where the song was when the server answered. */
  position_ms?: number;
  playing?: boolean;
  is_host?: boolean;
  host_name?: string;
  listeners?: readonly Pick<Member, 'name'>[];
  next?: { title: string; artist?: string } | null;
}

export interface SharedListReply {
  list: SharedListInfo;
  /** In the order of the votes. */
  tracks: readonly SharedListTrack[];
  party: PartyState;
}

export interface SharedListChatLine {
  /** Grows from line to line. */
  id: number;
  name: string;
  text: string;
  mine: boolean;
}
