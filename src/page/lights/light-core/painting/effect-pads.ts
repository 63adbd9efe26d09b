/** Effects that the user lays over the show, and moods for its pauses. */
import { clamp } from '../../../../shared/clamp';
import type { Fixture, HeadState, LightColor } from '../../../facades/lights';
import { zoneOf } from '../../fixtures/zones';
import { colorOfHue, WHITE } from '../light-colors';
import { headStates, type LightRig } from '../rig';
import { chance } from '../show-math';
import { lead } from './head-light';
import type { ShowMoment } from './show-moment';

/** "freeze" is no picture of its own: whoever asks for the show's next one doesn't while it holds. */
export const FX = ['rainbow', 'police', 'fire', 'sparkle', 'uv', 'spot', 'white', 'freeze'] as const;
export type Effect = (typeof FX)[number];
type PictureName = Exclude<Effect, 'freeze'> | 'warm';
export const IDLE_FX: ReadonlySet<string> = new Set(['rainbow', 'fire', 'warm']);
/** How bright the moods are. */
export const IDLE_LIGHT = 0.45;

interface Place {
  kind: Fixture['k'];
  /** From 0 on the left to 1 on the right; further heads of a fixture lie a little further on. */
  x: number;
  id: number;
}

interface Picture {
  color?: LightColor;
  dim?: number;
  uv?: number;
  isHard?: boolean;
  /** Moving heads look to the middle. */
  isCentred?: boolean;
}

const RED: LightColor = [1, 0, 0];
const BLUE: LightColor = [0, 0.1, 1];

const PICTURES: Readonly<Record<PictureName, (place: Place, moment: ShowMoment) => Picture>> = {
  rainbow: ({ x }, { now }) => ({ color: colorOfHue(now / 6 + x) }),
  police({ x }, { now }) {
    const step = Math.floor(now * 8) % 8;
    const isLeft = x < 0.5;
    const isLit = isLeft === step < 4 && step % 2 === 0;
    return { color: isLeft ? RED : BLUE, dim: isLit ? 1 : 0.03, isHard: true };
  },
  fire({ id }, { now }) {
    const flicker = 0.5 + 0.5 * Math.sin(9 * now + 2.3 * id) * Math.sin(5.3 * now + id);
    return { color: [1, 0.22 + 0.25 * flicker, 0], dim: 0.45 + 0.55 * flicker };
  },
  warm: () => ({ color: [1, 0.62, 0.28] }),
  sparkle: ({ id }, { now, seed }) => ({
    dim: chance(seed, 3 * Math.floor(9 * now) + 5 * id) > 0.72 ? 1 : 0.04,
    isHard: true,
  }),
  uv: () => ({ color: [0.3, 0, 1], dim: 0.8, uv: 1 }),
  white: () => ({ isCentred: true }),
  spot: ({ kind }) => ({ dim: kind === 'mh' ? 1 : 0.07, isCentred: true }),
};

const isPicture = (name: string): name is PictureName => Object.hasOwn(PICTURES, name);

export function applyFx(rig: LightRig, name: string, scale: number, moment: ShowMoment): void {
  const picture = isPicture(name) ? PICTURES[name] : undefined;
  const { fixtures, room } = rig.settings;
  for (const [index, fixture] of fixtures.entries()) {
    const { k: kind, pos } = fixture;
    if (!picture || kind === 'fog' || kind === 'laser' || kind === 'strobe') continue;
    const x = clamp(pos.x / Math.max(1, room.w) + 0.5);
    for (const [number, head] of headStates(rig, fixture).entries()) {
      const place = { kind, x: x + 0.07 * number, id: 7 * index + number };
      const { color = WHITE, dim = 1, uv = 0, isHard, isCentred } = picture(place, moment);
      if (isCentred && kind === 'mh') centre(fixture, head, number);
      const isLit = kind !== 'blinder' || name === 'white';
      const light = { dim: isLit ? dim * scale : 0, color, isEffect: true };
      lead(head, { ...light, pace: isHard ? 'hard' : 'soft' }, moment);
      head.uv = uv;
      head.gobo = 0;
    }
  }
}

function centre(fixture: Fixture, head: HeadState, number: number): void {
  const zone = zoneOf(fixture, number);
  head.pan = zone?.p ?? fixture.panC;
  head.tilt = zone?.t ?? fixture.tiltC;
}
