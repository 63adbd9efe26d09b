/** A player with a queue that runs by the clock: on phones and speakers that nobody holds in their hands. */

import type { TrackName } from '../../../src/shared/records';
import { stripExt } from '../../../src/shared/track-name';
import type { Account } from '../accounts';
import { Deck } from './deck';

/** Of what isn't in the account's library. */
const USUAL_LENGTH = 180_000;

interface Entry {
  name: TrackName;
  durationMs: number;
}

export class QueuePlayer {
  queue: TrackName[] = [];
  index = 0;
  shuffle = false;
  repeat = 'off';
  /** From 0 to 1. */
  volume = 0.6;
  private readonly deck = new Deck<Entry>((ended) => {
    if (this.repeat === 'one') return ended;
    if (this.repeat === 'off' && this.index === this.queue.length - 1) return undefined;
    return this.entry(this.index + 1);
  });

  constructor(private readonly account: Account) {}

  get playback() {
    // The deck goes on first: the index follows it.
    const { track, isPlaying, positionMs } = this.deck;
    const { queue, index, shuffle, repeat, volume } = this;
    return {
      track_name: track?.name ?? '',
      position_ms: Math.round(positionMs),
      duration_ms: track?.durationMs ?? 0,
      playing: isPlaying,
      queue,
      queue_index: index,
      shuffle,
      repeat,
      volume,
    };
  }

  play(queue: readonly TrackName[], index = 0, positionMs = 0, isPlaying = true): void {
    this.queue = [...queue];
    this.deck.load(this.entry(index), { positionMs, isPlaying });
  }

  jump(index: number): void {
    if (index in this.queue) this.deck.load(this.entry(index));
  }

  skip(places: 1 | -1): void {
    if (this.queue.length > 0) this.deck.load(this.entry(this.index + places));
  }

  setPlaying(isPlaying: boolean): void {
    if (this.deck.track) this.deck.setPlaying(isPlaying);
  }

  seek(positionMs: number): void {
    const { track, isPlaying } = this.deck;
    this.deck.load(track, { positionMs, isPlaying });
  }

  /** What follows comes in another order; the track that plays goes on. */
  setShuffle(shuffle: boolean): void {
    if (shuffle === this.shuffle) return;
    this.shuffle = shuffle;
    const following = this.queue.splice(this.index + 1);
    this.queue.push(...(shuffle ? following.reverse() : following.sort()));
  }

  add(name: TrackName, next: boolean): void {
    if (this.queue.length === 0) this.play([name]);
    else this.queue.splice(next ? this.index + 1 : this.queue.length, 0, name);
  }

  /** The queue goes round. */
  private entry(place: number): Entry | undefined {
    this.index = (place + this.queue.length) % this.queue.length || 0;
    const name = this.queue[this.index];
    if (name === undefined) return undefined;
    const { library } = this.account.music;
    const known = library.get(name) ?? [...library.values()].find((track) => stripExt(track.name) === name);
    return { name, durationMs: known ? known.duration_s * 1000 : USUAL_LENGTH };
  }
}
