/** What the player offers the rest of the page, and the tools that look into it. */
import type { TrackName } from '../../shared/records';
import type { KaraokeEngine } from '../player/karaoke/karaoke-engine';
import type { KaraokeState } from '../player/karaoke/karaoke-state';

export interface KaraokeOptions {
  /** By default the karaoke studio plays if the player did, and always a track that was not the player's. */
  play?: boolean;
  /** Keeps tab, levels, mutes and solo of the opening before. */
  keepTab?: boolean;
}

export interface KaraokeFacade {
  /** Opens on the player's track unless another one is named. */
  open(track?: TrackName, options?: KaraokeOptions): Promise<void>;
  close(): void;
  /** Starts the sound-alike radio. */
  soundalike(track: TrackName): Promise<void>;
  _E: KaraokeEngine;
  _S: KaraokeState;
}

declare global {
  interface Window {
    KavoronStudio?: KaraokeFacade;
    /** The editor of the user's own lyrics; without a name it is for the song whose lyrics are in sight. */
    KavoronSongtext?: { open(name?: TrackName): Promise<void> };
    /** Says what the seek bars show before their widths are written. */
    KavoronSeek?: { meta(durationMs: number, playing: boolean): void };
  }
}
