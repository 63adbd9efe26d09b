/** Listening parties: all hear the same song of a shared list by one clock, and the votes say what comes next. */

import type { PartyState } from '../../../src/page/people/shared-lists/shared-list-records';
import { splitArtistTitle } from '../../../src/shared/track-name';
import type { Account } from '../accounts';
import { Deck } from './deck';
import { isPlayable, type ListedTrack, type SharedList } from './shared-lists';

/** Who has asked for nothing so long is gone, and the party ends with its host. */
const GONE_AFTER_MS = 15_000;
/** One after the other, the members who live by the clock come to a party that a user gives. */
const ARRIVES_AFTER_MS = 4000;

export class Party {
  private readonly list: SharedList;
  private readonly startedAt = Date.now();
  /** When each of those with a program asked last. */
  private readonly guests = new Map<Account, number>();
  /** What has had its turn since all had it. */
  private readonly played = new Set<ListedTrack>();
  private readonly deck = new Deck<ListedTrack>((ended) => this.takeNext(ended));

  constructor(
    list: SharedList,
    readonly host: Account,
    private readonly hosting: 'by the clock' | 'with a program',
  ) {
    this.list = list;
    this.deck.load(this.takeNext());
    list.say(host, `🎉 ${host.name} hat die Party gestartet`);
  }

  get isOver(): boolean {
    return this.hosting === 'with a program' && !this.isHere(this.host);
  }

  /** The account hears along from now on, or still does. */
  join(account: Account): void {
    this.guests.set(account, Date.now());
  }

  leave(account: Account): void {
    this.guests.delete(account);
  }

  play(isPlaying: boolean): void {
    this.deck.setPlaying(isPlaying);
  }

  next(): void {
    this.deck.load(this.takeNext());
  }

  select(track: ListedTrack): void {
    this.played.add(track);
    this.deck.load(track);
  }

  /** A song has come or gone: the one that plays may be it, or the first of all. */
  tracksChanged(): void {
    const { track } = this.deck;
    if (!track || !this.list.tracks.includes(track)) this.next();
  }

  stateFor(account: Account): PartyState {
    const { track, positionMs, isPlaying } = this.deck;
    const next = this.upcoming();
    return {
      live: true,
      track: track ? this.describe(track) : null,
      position_ms: Math.round(positionMs),
      playing: isPlaying,
      is_host: this.host === account,
      host_name: this.host.name,
      listeners: this.listeners().map(({ name }) => ({ name })),
      next: next ? splitArtistTitle(next.name) : null,
    };
  }

  private isHere(account: Account): boolean {
    return Date.now() - (this.guests.get(account) ?? 0) < GONE_AFTER_MS;
  }

  private listeners(): Account[] {
    const guests = [...this.guests.keys()].filter((account) => this.isHere(account));
    const arrived = Math.floor((Date.now() - this.startedAt) / ARRIVES_AFTER_MS);
    const regulars = this.list.regulars().slice(0, this.hosting === 'by the clock' ? undefined : arrived);
    return [...new Set([this.host, ...guests, ...regulars])];
  }

  private describe({ id, name, by, durationMs }: ListedTrack): NonNullable<PartyState['track']> {
    return {
      id,
      track: name,
      ...splitArtistTitle(name),
      added_by_name: by.name,
      stream: `/api/gp/${this.list.id}/stream/${id}`,
      art: `/api/gp/${this.list.id}/art/${id}?s=400`,
      duration: durationMs / 1000,
    };
  }

  /** The song with the most votes that hasn't had its turn yet. */
  private upcoming(current = this.deck.track): ListedTrack | undefined {
    const playable = this.list.ranked().filter(isPlayable);
    const others = playable.filter((track) => track !== current);
    return others.find((track) => !this.played.has(track)) ?? others[0] ?? playable[0];
  }

  /** The deck itself can't be asked for the current one while it looks for what follows. */
  private takeNext(current?: ListedTrack): ListedTrack | undefined {
    const track = this.upcoming(current);
    if (track && this.played.has(track)) this.played.clear();
    if (track) this.played.add(track);
    return track;
  }
}
