/** What the page tells the worker that draws the room in 3D, and what that answers. */
import type { Fixture, HeadState, LightSettings, MusicState } from '../../../facades/lights';

export type RoomSize = LightSettings['room'];

type Shown = 'id' | 'k' | 'pos' | 'mount' | 'rot' | 'pr' | 'tr' | 'off' | 'bright';

export interface RoomFixture extends Required<Pick<Fixture, Shown>> {
  count: number;
  /** Empty until the show has reached it for the first time. */
  heads: readonly HeadState[];
}

/** Everything that one picture of the room shows. */
export interface RoomFrame {
  t: 'frame';
  /** In milliseconds. */
  time: number;
  /** Whether the scene has to be built anew. */
  build: boolean;
  /** Where it has changed: in pixels of the page, and how many of the picture's are one of them. */
  size: { width: number; height: number; ratio: number } | null;
  /** Around the room, from the vertical, and how far away. */
  camera: { th: number; ph: number; r: number };
  room: RoomSize;
  fixtures: readonly RoomFixture[];
  selected: string | null;
  crowd: boolean;
  master: number;
  blackout: boolean;
  /** Whether the haze drifts. */
  haze: boolean;
  music: Pick<MusicState, 'playing' | 'level' | 'phase'>;
}

export type RoomMessage =
  | { t: 'canvas'; canvas: OffscreenCanvas }
  | RoomFrame
  /** From -1 to 1, to the right and up. */
  | { t: 'pick'; x: number; y: number };

export type RoomReport =
  /** How many milliseconds the picture took, the graphics card's work included. */
  | { t: 'drawn'; took: number }
  | { t: 'picked'; id: string }
  /** There is no WebGL. */
  | { t: 'failed'; reason: string };
