/** How gains and filters of both songs move through a mix of `length` seconds. */
import { clamp } from '../../../shared/clamp';
import type { MixKind } from '../../facades/dj';
import type { Point } from './gain-curves';
import { OPEN } from './loudness';

export interface MixShape {
  kind: MixKind | 'plain';
  length: number;
  /** Both run together in bars, the new one's melody over the old one's beat. */
  mashup: boolean;
  /** The share of the mix after which the basses swap. */
  swap: number;
  /** The length of the old song's beat, within which they do. */
  beat: number;
  /** Whether filters may be heard. */
  fx: boolean;
  /** The gains of both songs. */
  out: number;
  in: number;
}

interface OldCurves {
  gain: Point[];
  highPass?: Point[];
  lowPass?: Point[];
  echo?: Point[];
}

const CUTS: readonly string[] = ['cut', 'echo', 'brake', 'build'];
/** The new song is heard only when the old one is done. */
export const isCut = (kind: MixShape['kind']) => CUTS.includes(kind);

/** Until the swap there is one bass, and afterwards the other. */
const swapTime = ({ length, swap }: MixShape) => clamp(swap, 0.2, 0.8) * length;

export function oldCurves(shape: MixShape): OldCurves {
  const { kind, length: R, fx, out, mashup, beat } = shape;
  const sweep = (withFx: number, without: number) => (fx ? withFx : without);
  switch (kind) {
    case 'beat':
    case 'bridge': {
      if (mashup) {
        return {
          gain: [
            [0, out],
            [0.12 * R, out],
            [0.2 * R, 0.9 * out, 'evenly'],
            [0.85 * R, 0.9 * out],
            [R, 0, 'equal power'],
          ],
          highPass: [
            [0.85 * R, OPEN],
            [R, sweep(1400, 350), 'by ratio'],
          ],
          lowPass: [
            [0.1 * R, 20_000],
            [0.2 * R, 1100, 'by ratio'],
            [0.85 * R, 1100],
            [0.9 * R, 20_000, 'by ratio'],
          ],
          echo: [
            [0.88 * R, 0],
            [0.96 * R, 0.5 * out, 'evenly'],
            [R, 0, 'evenly'],
          ],
        };
      }
      const swap = swapTime(shape);
      return {
        gain: [
          [0, out],
          [swap, out],
          [R, 0, 'equal power'],
        ],
        highPass: [
          [Math.max(0, swap - beat), OPEN],
          [swap, 260, 'by ratio'],
          [Math.max(swap, 0.85 * R), 260],
          [R, sweep(900, 300), 'by ratio'],
        ],
        echo: [
          [0.8 * R, 0],
          [0.95 * R, 0.4 * out, 'evenly'],
          [R, 0, 'evenly'],
        ],
      };
    }
    case 'cut':
      return {
        gain: [
          [R - 0.015, out],
          [R + 0.01, 0, 'evenly'],
        ],
        echo: [
          [0, 0],
          [0.95 * R, 0.45 * out, 'evenly'],
          [R + 0.02, 0, 'evenly'],
        ],
      };
    case 'build':
      return {
        gain: [
          [0, out],
          [R - 0.02, 1.12 * out, 'evenly'],
          [R + 0.01, 0, 'evenly'],
        ],
        highPass: [
          [0, OPEN],
          [R, sweep(2400, 600), 'by ratio'],
        ],
        echo: [
          [0, 0],
          [0.6 * R, 0.85 * out, 'evenly'],
          [R - 0.01, 0.85 * out],
          [R + 0.02, 0, 'evenly'],
        ],
      };
    case 'brake':
      return {
        gain: [
          [0.75 * R, out],
          [R + 0.03, 0, 'evenly'],
        ],
        lowPass: [
          [0, 20_000],
          [0.7 * R, 900, 'by ratio'],
          [R, 250, 'by ratio'],
        ],
        echo: [
          [0, 0],
          [0.6 * R, 0.35 * out, 'evenly'],
          [R + 0.02, 0, 'evenly'],
        ],
      };
    case 'echo':
      return {
        gain: [
          [R - 0.04, out],
          [R - 0.02, 0.9 * out, 'evenly'],
          [R + 0.1, 0, 'evenly'],
        ],
        highPass: [
          [0, OPEN],
          [R, sweep(700, 120), 'by ratio'],
        ],
        echo: [
          [0, 0],
          [0.85 * R, 0.75 * out, 'evenly'],
          [R, 0.75 * out],
          [R + 0.05, 0, 'evenly'],
        ],
      };
    default:
      return {
        gain: [
          [0, out],
          [R, 0, 'equal power'],
        ],
        ...(kind === 'fade' && {
          highPass: [
            [0.4 * R, OPEN],
            [R, 220, 'by ratio'],
          ],
        }),
      };
  }
}

export function newCurves(shape: MixShape): { gain: Point[]; filter?: Point[] } {
  const { kind, length: R, in: level, mashup, beat } = shape;
  if (isCut(kind)) {
    return {
      gain: [
        [0, 0],
        [R, 0],
        // Any slower, and its first kick would lose its punch.
        [R + 0.01, level, 'evenly'],
      ],
    };
  }
  if (kind === 'fade' || kind === 'plain') {
    return {
      gain: [
        [0, 0],
        [R, (kind === 'plain' ? 0.95 : 1) * level, 'equal power'],
        [R + 0.5, level, 'evenly'],
      ],
    };
  }
  if (mashup) {
    return {
      gain: [
        [0, 0],
        [0.12 * R, 0.8 * level, 'equal power'],
        [0.85 * R, 0.8 * level],
        [0.92 * R, level, 'evenly'],
      ],
      filter: [
        [0, 300],
        [0.85 * R, 300],
        [0.9 * R, OPEN, 'by ratio'],
      ],
    };
  }
  const swap = swapTime(shape);
  return {
    gain: [
      [0, 0],
      [0.6 * swap, 0.85 * level, 'equal power'],
      [Math.max(0.6 * swap, swap - beat), 0.85 * level],
      [swap, level, 'evenly'],
    ],
    filter: [
      [0, 260],
      [Math.max(0, swap - beat), 260],
      [swap, OPEN, 'by ratio'],
    ],
  };
}
