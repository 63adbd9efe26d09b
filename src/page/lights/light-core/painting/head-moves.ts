/** The programs that move the heads. Offsets go from about -1 to 1: sideways, and towards or away from the floor. */
import { clamp } from '../../../../shared/clamp';
import { chance, mix, wrap } from '../show-math';
import type { ShowMoment } from './show-moment';

export type Offset = readonly [x: number, y: number];

export interface MovingHead {
  /** Where it is in a round of all heads, in turns. */
  phase: number;
  /** From -1 on the left to 1 on the right: among its fixture's heads, or its fixture among the others. */
  side: number;
  /** Turns every other head around. */
  sign: 1 | -1;
  speed: number;
  /** How many beats a jump takes so that the motors can follow, and how far it then goes. */
  jumpBeats: number;
  jumpSize: number;
}

type Move = (head: MovingHead, moment: ShowMoment) => Offset;

const TURN = 2 * Math.PI;
const { sin, cos, abs, floor, trunc } = Math;

/** Fixed pictures, to jump between. */
const PICTURES: readonly ((head: MovingHead) => Offset)[] = [
  () => [-0.75, -0.2],
  () => [0.75, -0.2],
  ({ side }) => [0.9 * side, -0.35],
  ({ side }) => [-0.8 * side, 0.1],
  ({ sign }) => [0.7 * sign, 0.45 * sign],
  () => [0, -0.85],
  ({ side }) => [0.35 * side, 0.65],
  ({ side, sign }) => [0.6 * side, -0.55 * sign],
];

function pictureOf(jump: number, head: MovingHead, seed: number): Offset {
  const pick = (number: number) => floor(chance(seed, 7 * number + 3) * PICTURES.length);
  const index = pick(jump);
  // Not the same one twice.
  const isRepeated = index === pick(jump - 1);
  const [x, y] = PICTURES[isRepeated ? (index + 3) % PICTURES.length : index]?.(head) ?? [0, 0];
  return [x * head.jumpSize, y * head.jumpSize];
}

/** 1 and -1 in turn, with each jump. */
const swing = ({ jumpBeats }: MovingHead, { beat }: ShowMoment) =>
  wrap(floor(beat / jumpBeats), 2) === 1 ? 1 : -1;
const FAN_HEIGHTS = [0.1, -0.5, 0.5, -0.2];

const MOVES: Readonly<Record<string, Move>> = {
  slowcircle: ({ phase, speed }, { place }) => {
    const angle = TURN * ((place / 32) * speed + phase);
    return [0.6 * cos(angle), 0.5 * sin(angle)];
  },
  slowfan: ({ phase, side, speed }, { place }) => [
    side * (0.5 + 0.3 * sin(((TURN * place) / 16) * speed)),
    0.3 * sin((TURN * place) / 24 + TURN * phase),
  ],
  sweep: ({ phase, speed }, { place, music }) => [
    sin(TURN * ((place / (music.level === 2 ? 4 : 8)) * speed + phase)),
    0.35 * sin((TURN * place) / 16),
  ],
  eight: ({ phase, speed }, { place }) => {
    const angle = TURN * ((place / 8) * speed + phase);
    return [0.8 * sin(angle), 0.5 * sin(2 * angle)];
  },
  fan: ({ side }, { bar }) => {
    const step = wrap(bar, 4);
    return [side * (step < 2 ? 0.9 : 0.3) * (step % 2 === 1 ? 1 : -1), FAN_HEIGHTS[step] ?? 0];
  },
  nod: ({ side }, { decay }) => [0.6 * side, 0.6 - 1.2 * decay],
  jump: (head, { beat, seed }) => pictureOf(floor(beat / head.jumpBeats), head, seed),
  fastcircle: ({ phase, speed }, { place }) => {
    const angle = TURN * ((place / 4) * speed + phase);
    return [0.8 * cos(angle), 0.6 * sin(angle)];
  },
  cross: ({ side, speed }, { place }) => [
    -side * sin(((TURN * place) / 8) * speed),
    0.4 * cos((TURN * place) / 4),
  ],
  wave: ({ phase, side, speed }, { place }) => [
    0.45 * side,
    0.65 * sin(TURN * ((place / 4) * speed + 1.5 * phase)),
  ],
  point: ({ side }, { bar }) => (wrap(bar, 2) === 1 ? [0.9 * side, -0.35] : [-0.25 * side, 0.45]),
  bounce: ({ side }, { place, kick }) => [
    side * (0.35 + 0.25 * sin((TURN * place) / 16)),
    0.45 - 0.95 * kick,
  ],
  kickjump: (head, { music, seed }) => pictureOf(floor(music.kickNo / head.jumpBeats) + 50, head, seed),
  snap: (head, moment) => {
    const to = swing(head, moment);
    return [to * 0.75 * head.jumpSize, -0.15 - 0.1 * to * head.sign];
  },
  alternate: (head, moment) => [0.35 * head.side, head.sign * swing(head, moment) * 0.6 * head.jumpSize],
  flyout: ({ side }, { kick }) => [side * (0.15 + 0.8 * kick), -0.15 - 0.55 * kick],
  pendulum: ({ speed }, { place }) => {
    const angle = ((Math.PI * place) / 2) * speed;
    return [0.75 * sin(angle), -0.25 + 0.2 * abs(cos(angle))];
  },
  vshape: (head, moment) => [0, swing(head, moment) * (1.3 * abs(head.side) - 0.65) * head.jumpSize],
  tiltwave: ({ side, speed }, { place }) => [0, 0.7 * sin(((TURN * place) / 2) * speed + Math.PI * side)],
  scissor: ({ side, speed }, { place }) => [0, 0.75 * side * sin(((TURN * place) / 4) * speed)],
  spiral: ({ phase, speed }, { place }) => {
    const radius = 0.15 + 0.7 * (place / 16 - trunc(place / 16));
    const angle = TURN * ((place / 2) * speed + phase);
    return [radius * cos(angle), 0.75 * radius * sin(angle)];
  },
  ballyhoo: ({ phase, speed }, { place }) => [
    0.9 * sin(TURN * ((place / 2) * speed + phase)),
    0.6 * cos(TURN * ((place / 3) * speed + 2 * phase)),
  ],
};

/** Made of fixed pictures: they neither shrink with the music's energy nor dip with its kicks. */
const FIXED = new Set('jump kickjump snap alternate bounce flyout vshape tiltwave scissor'.split(' '));

export const isFixedMove = (program: string): boolean => FIXED.has(program);

const moveOf = (program: string, head: MovingHead, moment: ShowMoment): Offset =>
  (Object.hasOwn(MOVES, program) && MOVES[program]?.(head, moment)) || [0, 0];

const mixOffsets = (from: Offset, to: Offset, share: number): Offset =>
  share <= 0 ? from : [mix(from[0], to[0], share), mix(from[1], to[1], share)];

/** Where the programs, a build-up or a drop send a head. */
export function offsetOf(
  { mh, prevMh, var: variation }: { mh: string; prevMh?: string; var: number },
  head: MovingHead,
  moment: ShowMoment,
): Offset {
  const { mhFade, energy, inDrop, lead, music } = moment;
  let offset = moveOf(mh, head, moment);
  if (mhFade < 1 && prevMh) offset = mixOffsets(moveOf(prevMh, head, moment), offset, mhFade);
  const size = isFixedMove(mh) ? 1 : 0.6 + 0.55 * energy + (inDrop ? 0.3 * lead : 0);
  const sign = music.map && variation % 2 === 1 ? -1 : 1;
  offset = gathered([offset[0] * size * sign, offset[1] * size], head, moment);
  // At the drop they fan out wide.
  return music.drop > 0.3
    ? mixOffsets(offset, [0.95 * head.side, 0.35], clamp((music.drop - 0.3) / 0.7))
    : offset;
}

/** In a build-up the heads gather, and circle tighter and faster. */
function gathered(
  [x, y]: Offset,
  { phase, side }: MovingHead,
  { build, place, dropLevel }: ShowMoment,
): Offset {
  if (build <= 0.04) return [x, y];
  if (dropLevel === 2) {
    const angle = Math.PI * place * (build > 0.75 ? 4 : build > 0.5 ? 2 : 1);
    const radius = 0.4 * (1 - build) + 0.05;
    const target: Offset = [
      0.3 * side * (1 - build) + radius * sin(angle + TURN * phase),
      -0.75 * build + radius * cos(angle + TURN * phase),
    ];
    return mixOffsets([x, y], target, build);
  }
  const angle = TURN * place * (build > 0.7 ? 4 : build > 0.35 ? 2 : 1);
  return [
    x * (1 - 0.75 * build) + 0.14 * build * sin(angle + 3 * phase),
    y * (1 - 0.75 * build) + 0.1 * build * cos(angle),
  ];
}
