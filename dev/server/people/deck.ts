/** Music that runs by the clock, without a sound: what jams, parties, speakers and people play. */

interface Playable {
  /** Infinity for a track that ends only when somebody ends it. */
  readonly durationMs: number;
}

/** Where an endless round through the tracks has come after so many milliseconds. */
export function placeInRound<Track extends Playable>(
  round: readonly Track[],
  elapsedMs: number,
): { track: Track; index: number; positionMs: number } | undefined {
  let positionMs = elapsedMs % round.reduce((sum, { durationMs }) => sum + durationMs, 0);
  for (const [index, track] of round.entries()) {
    if (positionMs < track.durationMs) return { track, index, positionMs };
    positionMs -= track.durationMs;
  }
  return undefined;
}

/** Plays one track after the other; what follows is asked for when a track has run out. */
export class Deck<Track extends Playable> {
  private loaded: Track | undefined;
  /** Where the track stood at `since`, or stands while nothing plays. */
  private startMs = 0;
  private since: number | undefined;

  constructor(private readonly following: (ended: Track) => Track | undefined) {}

  get track(): Track | undefined {
    this.catchUp();
    return this.loaded;
  }

  get isPlaying(): boolean {
    this.catchUp();
    return this.since !== undefined;
  }

  get positionMs(): number {
    this.catchUp();
    return this.startMs + (this.since === undefined ? 0 : Date.now() - this.since);
  }

  /** Puts a track on, and plays it unless told otherwise; without one the deck is empty. */
  load(track: Track | undefined, { positionMs = 0, isPlaying = true } = {}): void {
    this.loaded = track;
    this.startMs = track ? positionMs : 0;
    this.since = track && isPlaying ? Date.now() : undefined;
  }

  setPlaying(isPlaying: boolean): void {
    this.load(this.track, { positionMs: this.positionMs, isPlaying });
  }

  private catchUp(): void {
    while (this.loaded && this.since !== undefined) {
      const end = this.since + this.loaded.durationMs - this.startMs;
      if (Date.now() < end) return;
      this.load(this.following(this.loaded));
      if (this.loaded) this.since = end;
    }
  }
}
