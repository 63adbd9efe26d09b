/** Leads a head's light to where a look wants it. */
import { clamp } from '../../../../shared/clamp';
import type { HeadState, LightColor, MusicState } from '../../../facades/lights';
import { approach } from '../show-math';
import type { ShowMoment } from './show-moment';

/** How quickly: calmly, with the beat, or with each hit. */
export type Pace = 'soft' | 'hard' | 'hit';

export interface Light {
  dim: number;
  color: LightColor;
  strobe?: number;
  pace?: Pace;
  /** Shines through an effect that lies over the show. */
  isEffect?: boolean;
}

const FALL = { soft: 0.02, hard: 0.0008, hit: 0.000002 } as const;

export function lead(
  head: HeadState,
  { dim, color, strobe = 0, pace = 'soft', isEffect = false }: Light,
  { dt, isCovered, fallsFast }: ShowMoment,
): void {
  if (isCovered && !isEffect) return;
  const wanted = clamp(dim);
  const isAtOnce = pace === 'hit' && (wanted > head.dim || fallsFast);
  head.dim = isAtOnce ? wanted : approach(head.dim, wanted, wanted > head.dim ? 0.0005 : FALL[pace], dt);
  const change = 1 - (pace === 'soft' ? 0.01 : 0.0005) ** dt;
  head.r += (color[0] - head.r) * change;
  head.g += (color[1] - head.g) * change;
  head.b += (color[2] - head.b) * change;
  head.strobe = strobe;
}

export const paceOf = ({ level }: Pick<MusicState, 'level'>): Pace => (level === 2 ? 'hard' : 'soft');

/** Whether the light keeps pace with each kick. */
export const followsHits = ({ fallsFast, music, settings }: ShowMoment): boolean =>
  fallsFast || (music.level > 0 && settings.bassFx > 0.3);
