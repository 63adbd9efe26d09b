/** What the player offers the rest of the page, and the tools that look into it. */
import type { TrackName } from '../../shared/records';
import type { StudioEngine } from '../player/karaoke/studio-engine';
import type { StudioView } from '../player/karaoke/studio-view';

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
    /** The editor of the user's own lyrics; without a name it is for the song whose lyrics are in sight. */
    KavoronSongtext?: { open(name?: TrackName): Promise<void> };
    /** Says what the seek bars show before their widths are written. */
    KavoronSeek?: { meta(durationMs: number, playing: boolean): void };
  }
}
