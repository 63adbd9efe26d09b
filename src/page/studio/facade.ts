/** What the studio offers to other modules and to the tools that look into it. */
import type { TrackName } from '../../shared/records';
import type { StudioEngine } from './engine';
import type { StudioView } from './view';

export interface OpenOptions {
  /** By default the studio plays if the player did, and always a track that was not the player's. */
  play?: boolean;
  /** Keeps tab, levels, mutes and solo of the opening before. */
  keepTab?: boolean;
}

export interface StudioFacade {
  /** Opens on the player's track unless another one is named. */
  open(track?: TrackName, options?: OpenOptions): Promise<void>;
  close(): void;
  /** Starts the sound-alike radio. */
  soundalike(track: TrackName): Promise<void>;
  _E: StudioEngine;
  _S: StudioView;
}

declare global {
  interface Window {
    KavoronStudio?: StudioFacade;
  }
}
