/** Playlists that friends fill and rank together. Members whom nobody signs in as vote, add songs and write by the clock. */

import type {
  SharedListChatLine,
  SharedListTrack,
  Vote,
} from '../../../src/page/people/shared-lists/shared-list-records';
import { byVotes } from '../../../src/page/people/shared-lists/vote-order';
import type { TrackName } from '../../../src/shared/records';
import { splitArtistTitle } from '../../../src/shared/track-name';
import type { Account } from '../accounts';
import { audioLength, knownTrack } from '../sound';
import type { Party } from './parties';
import { isSignedIn, presenceOf } from './presence';

export interface ListedTrack {
  readonly id: number;
  readonly name: TrackName;
  readonly by: Account;
  /** Unix milliseconds. */
  readonly addedAt: number;
  readonly votes: Map<Account, Vote>;
  readonly durationMs: number;
}

/** From one deed of the members who live by the clock to the next. */
const PACE_MS = 20_000;
const ANSWERS_AFTER_MS = 6000;
const JOINS_AFTER_MS = 5000;
/** Members add no more songs to a list of this length. */
const FULL = 20;

const REMARKS = [
  'Der Song ist so gut 😍',
  'Wer hat das denn reingestellt? 😄',
  'Mehr davon!',
  'Das hab ich ewig nicht gehört.',
];
const ANSWERS = ['Absolut!', 'Haha, ja 😄', 'Ich stimm gleich ab 👍', 'Bin dabei 🎶'];

/** Whether the person is there without a program being signed in as them. */
const livesByClock = (account: Account): boolean =>
  account.life !== undefined && !isSignedIn(account) && presenceOf(account).devices.length > 0;

const countVotes = ({ votes }: ListedTrack) => {
  const all = [...votes.values()];
  return {
    score: all.reduce<number>((sum, vote) => sum + vote, 0),
    up: all.filter((vote) => vote === 1).length,
  };
};

export const isPlayable = ({ by, name }: ListedTrack): boolean => knownTrack(by, name) !== undefined;

export class SharedList {
  readonly members: Account[] = [];
  /** Who is invited, by whom and when. */
  readonly invited = new Map<Account, { by: Account; at: number }>();
  readonly lines: { id: number; from: Account; text: string }[] = [];
  tracks: ListedTrack[] = [];
  party: Party | undefined;
  private nextId = 1;
  private deeds = 0;
  private nextDeedAt = Date.now() + PACE_MS;
  private answerAt = Number.POSITIVE_INFINITY;

  constructor(
    readonly id: number,
    public name: string,
    public owner: Account,
  ) {
    this.members.push(owner);
  }

  /** Says whether the song is new in the list. */
  add(by: Account, name: TrackName, addedAt = Date.now()): boolean {
    const track = knownTrack(by, name);
    if (!track || this.tracks.some((listed) => listed.by === by && listed.name === name)) return false;
    const durationMs = audioLength(track.song);
    this.tracks.push({ id: this.nextId++, name, by, addedAt, votes: new Map([[by, 1]]), durationMs });
    return true;
  }

  ranked(): ListedTrack[] {
    const rank = new Map(this.tracks.map((track) => [track, { ...countVotes(track), added: track.addedAt }]));
    const none = { score: 0, up: 0 };
    return this.tracks.toSorted((one, other) => byVotes(rank.get(one) ?? none, rank.get(other) ?? none));
  }

  say(from: Account, text: string): void {
    this.lines.push({ id: (this.lines.at(-1)?.id ?? 0) + 1, from, text });
  }

  /** Somebody who is there will answer what a user has written. */
  expectAnswer(): void {
    this.answerAt = Math.min(this.answerAt, Date.now() + ANSWERS_AFTER_MS);
  }

  /** Who takes part by the clock alone. */
  regulars(): Account[] {
    return this.members.filter(livesByClock);
  }

  /** Does what the members who live by the clock have done since. */
  catchUp(): void {
    const now = Date.now();
    for (const [account, { at }] of this.invited) {
      if (!livesByClock(account) || now < at + JOINS_AFTER_MS) continue;
      this.invited.delete(account);
      this.members.push(account);
    }
    const [someone, ...others] = this.regulars();
    if (someone && now >= this.answerAt) {
      this.answerAt = Number.POSITIVE_INFINITY;
      this.say(others.at(-1) ?? someone, ANSWERS[this.lines.length % ANSWERS.length] ?? '');
    }
    if (now < this.nextDeedAt) return;
    // While nobody looked, nothing happened.
    this.nextDeedAt = now + PACE_MS;
    if (someone) this.act([someone, ...others][this.deeds % (others.length + 1)] ?? someone);
  }

  private act(member: Account): void {
    this.deeds += 1;
    if (this.deeds % 6 === 3) {
      this.say(member, REMARKS[Math.floor(this.deeds / 6) % REMARKS.length] ?? '');
      return;
    }
    if (this.deeds % 6 === 5 && this.tracks.length < FULL) {
      const isNew = (name: TrackName) => this.tracks.every((track) => track.name !== name);
      const name = [...member.music.library.keys()].find(isNew);
      if (name && this.add(member, name)) return;
    }
    const track = this.tracks[(this.deeds * 7) % this.tracks.length];
    if (track?.votes.get(member)) track.votes.delete(member);
    else track?.votes.set(member, this.deeds % 5 === 0 ? -1 : 1);
  }
}

export function trackFor(reader: Account, track: ListedTrack): SharedListTrack {
  const { id, name, by, addedAt, votes } = track;
  return {
    id,
    track: name,
    ...splitArtistTitle(name),
    added_by_name: by.name,
    added: addedAt,
    playable: isPlayable(track),
    ...countVotes(track),
    my_vote: votes.get(reader) ?? 0,
    mine: by === reader,
  };
}

export const linesFor = ({ lines }: SharedList, reader: Account, after: number): SharedListChatLine[] =>
  lines
    .filter(({ id }) => id > after)
    .slice(-100)
    .map(({ id, from, text }) => ({ id, name: from.name, text, mine: from === reader }));
