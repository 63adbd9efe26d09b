/** Whether and how the beats of two songs can lie upon each other. */
import type { MixPlan } from '../../facades/dj';
import type { Track } from './song-structure';

/** How far apart the tempos may be, as a share; and a little more, since 1.06 - 1 is above 0.06 in binary. */
const SIDE_BY_SIDE = 0.06 + 1e-9;
const OVER_BRIDGE = 0.12 + 1e-9;

export interface TempoMeeting {
  /** False when one of the tempos is unknown or unsure. */
  known: boolean;
  /** The old song's tempo in relation to the new one's, one of them doubled where that brings it nearer to 1. */
  ratio: number;
  relation: MixPlan['rType'];
  /** "s": the new song takes on the old one's tempo; "b": both meet in the middle; "x": the beats never meet. */
  way: 's' | 'b' | 'x';
}

export const hasSureTempo = (track: Track): track is Track & { bpm: number } =>
  Boolean(track.bpm) && (track.confidence ?? 0) >= 0.5;

export function meetTempos(old: Track, next: Track, mayBridge: boolean): TempoMeeting {
  if (!hasSureTempo(old) || !hasSureTempo(next)) return { known: false, ratio: 1, relation: 1, way: 'x' };
  const plain = old.bpm / next.bpm;
  const distance = (ratio: number) => Math.abs(ratio - 1);
  const { ratio, relation } = (
    [
      { ratio: plain, relation: 1 },
      { ratio: 2 * plain, relation: 2 },
      { ratio: plain / 2, relation: 0.5 },
    ] as const
  ).reduce((best, other) => (distance(other.ratio) < distance(best.ratio) ? other : best));

  const isSteady = old.stable !== false && next.stable !== false;
  const isBeatForBeat = relation === 1 && isSteady;
  const way = !isBeatForBeat
    ? 'x'
    : distance(ratio) <= SIDE_BY_SIDE
      ? 's'
      : mayBridge && distance(ratio) <= OVER_BRIDGE
        ? 'b'
        : 'x';
  return { known: true, ratio, relation, way };
}
