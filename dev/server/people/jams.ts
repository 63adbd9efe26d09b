/** The jams that run: those of people who are signed in, and one that friends have among themselves. */

import type { Account, Track } from '../accounts';
import { bytesContent, type Content, typeOf } from '../content';
import { audioContent, audioLength, knownTrack, soundLength } from '../sound';
import { keep, type World } from '../world';
import { Deck } from './deck';
import { friendsOf } from './friends';
import { isSignedIn, presenceOf } from './presence';

export interface JamTrack {
  id: number;
  name: string;
  song?: string | undefined;
  uploadedBy: string;
  durationMs: number;
  sound: () => Content | Promise<Content>;
}

/** Programs ask every second; who hasn't for so long has vanished. */
const LASTS_MS = 15_000;

const LETTERS = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789';

const newCode = (): string =>
  Array.from({ length: 6 }, () => LETTERS[Math.floor(Math.random() * LETTERS.length)]).join('');

export class Jam {
  readonly code = newCode();
  readonly queue: JamTrack[] = [];
  readonly deck = new Deck<JamTrack>((ended) => this.neighbour(ended, 1));
  /** When they last asked, in the order in which they came. */
  private readonly members = new Map<Account, number>();
  private chosenHost: Account;
  private nextId = 1;

  /** Those of `living` take part by the clock, as long as nobody is signed in as them. */
  constructor(
    host: Account,
    readonly living: readonly Account[] = [],
  ) {
    this.chosenHost = host;
    for (const member of [host, ...living]) this.members.set(member, 0);
  }

  /** Who vanishes passes the role on to who has been there the longest. */
  get host(): Account {
    const there = this.people;
    if (!there.includes(this.chosenHost)) this.chosenHost = there[0] ?? this.chosenHost;
    return this.chosenHost;
  }

  get people(): Account[] {
    return [...this.members].flatMap(([member, seenAt]) => {
      const lives = this.living.includes(member) && !isSignedIn(member);
      return lives || Date.now() - seenAt < LASTS_MS ? member : [];
    });
  }

  has(account: Account): boolean {
    return this.members.has(account);
  }

  /** Somebody joins, or is still there; or was, at another time. */
  see(account: Account, at = Date.now()): void {
    this.members.set(account, at);
  }

  leave(account: Account): void {
    this.members.delete(account);
  }

  /** The track so many places after the given one; the queue goes round. */
  neighbour(track: JamTrack | undefined, places: number): JamTrack | undefined {
    const index = track ? this.queue.indexOf(track) : -1;
    return this.queue[(index + places + this.queue.length) % this.queue.length];
  }

  add(track: Omit<JamTrack, 'id'>): void {
    const added = { ...track, id: this.nextId++ };
    this.queue.push(added);
    if (!this.deck.track) this.deck.load(added);
  }

  upload(account: Account, trackName: string, bytes: Buffer): void {
    this.add({
      name: trackName,
      song: knownTrack(account, trackName)?.song,
      uploadedBy: account.name,
      durationMs: soundLength(bytes),
      sound: () => bytesContent(bytes, typeOf(trackName)),
    });
  }

  remove(id: number): void {
    const { queue, deck } = this;
    const removed = queue.find((track) => track.id === id);
    if (!removed) return;
    const following = this.neighbour(removed, 1);
    if (deck.track === removed) {
      deck.load(following === removed ? undefined : following, { isPlaying: deck.isPlaying });
    }
    queue.splice(queue.indexOf(removed), 1);
  }
}

/** A friend shares the own library; the others have added some of it. */
function friendsJam(host: Account, others: readonly Account[], tracks: Iterable<Track>): Jam {
  const people = [host, ...others];
  const jam = new Jam(host, people);
  for (const { name, song } of tracks) {
    jam.add({
      name,
      song,
      uploadedBy: people[jam.queue.length % people.length]?.name ?? '',
      durationMs: audioLength(song),
      sound: () => audioContent(song),
    });
  }
  const { track, positionMs } = presenceOf(host);
  const heard = jam.queue.find(({ name }) => name === track);
  if (heard) jam.deck.load(heard, { positionMs });
  return jam;
}

export const jams = keep((world: World) => {
  const [jonas, mira, wild] = ['jonas', 'mira', 'wild'].map((name) => world.account(name));
  const stranger = wild && friendsOf(world, wild)[0];
  const running = [
    jonas && friendsJam(jonas, mira ? [mira] : [], jonas.music.library.values()),
    wild && stranger && friendsJam(stranger, [], [...wild.music.library.values()].slice(0, 8)),
  ];
  return new Map(running.flatMap((jam) => (jam ? [[jam.code, jam] as const] : [])));
});

/** Those in which somebody is whom the account may find: people who live by the clock show up for friends only. */
export function jamsFor(world: World, account: Account): Jam[] {
  const friends = friendsOf(world, account);
  return [...jams(world).values()].filter(({ people, living }) =>
    people.some((person) => !living.includes(person) || friends.includes(person)),
  );
}
