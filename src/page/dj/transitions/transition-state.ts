/** What the parts of the transition engine share while songs change. */
import type { TrackName } from '../../../shared/records';
import type { LastMix, MixLearnRecord, SmartOrderMove } from '../../facades/dj';
import type { GhostPlayer } from './ghost-player';
import type { SmartPlan } from './plan-mix';

export const engine = {
  /** From a transition's first preparations until the player has gone on to the next song. */
  active: false,
  /** The track whose transition was begun or given up: there is no second one. */
  trackFor: null as TrackName | null,
  /** Plays the old song's end. */
  ghost: null as GhostPlayer | null,
  /** From the engine's own step in the queue until the next song sounds. */
  expectIncoming: false,
  /** In the audio clock's seconds: when the next song is heard first, for as long as the old one sounds. */
  heardAt: null as number | null,
  /** While the engine itself goes on to the next song, or changes the order. */
  ownNext: false,
  selfQueue: false,

  /** For the current pair of tracks, whose names are the key; without the key it is made again. */
  plan: null as SmartPlan | null,
  planKey: null as string | null,
  /** The track whose tempo moves towards the next one's. */
  rampFor: null as TrackName | null,

  /** The gain that levels this track's loudness. */
  level: null as number | null,
  levelFor: null as TrackName | null,

  /** Faded out, and not yet reported as played. */
  fadedTracks: new Set<TrackName>(),
  /** The queue as the engine saw it last. */
  qSnap: null as readonly TrackName[] | null,
  lastMix: null as LastMix | null,

  /** The track whose order was tried, and the one whose analyses are complete. */
  orderedFor: null as TrackName | null,
  anDoneFor: null as TrackName | null,
  lastOrder: null as SmartOrderMove | null,
  learn: null as MixLearnRecord | null,
};

/** How often a song was pushed back, and those that the user put where they are. */
export const deferred = new Map<TrackName, number>();
export const locked = new Set<TrackName>();

/** The next look at the player plans again. */
export function dropPlan(): void {
  engine.plan = null;
  engine.planKey = null;
}

/** Takes a step in the queue that is part of a transition, and doesn't end it as the user's would. */
export function ownStep<Result>(step: () => Result): Result {
  engine.ownNext = true;
  try {
    return step();
  } finally {
    engine.ownNext = false;
  }
}
