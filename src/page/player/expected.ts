/** What the player asks of modules that are still to come; the module that brings an entry takes its line along. */
import type { TrackName } from '../../shared/records';
import type { VisualizerSettings } from './visualizer/look';

declare module '../core/page' {
  interface PageState {
    /** While active, a friend's music plays here and the user's own transport rests. */
    listenAlongState?: { active: boolean; userId: number | null; lastTrack: TrackName | null };
    jamState?: { inJam: boolean };
    /** A station, or an uploaded song, plays on an element of its own. */
    radioModeActive?: boolean;
    radioAudioEl?: HTMLAudioElement;
    /** The tracks of the community station that plays; empty for any other station. */
    communityQueue?: TrackName[];
    communityQueueIndex?: number;
  }
  interface PageOperations {
    stopListenAlong?(): void;
    leaveJam?(silent?: boolean): Promise<void>;
    stopRadioPlayer?(): void;
    toggleRadioPlayPause?(): void;
    playCommunityQueueIndex?(index: number): void;
  }
}

declare global {
  interface Window {
    KavoronMixAnalyzer?: { get(name: TrackName): { bpm?: number; confidence?: number } | null | undefined };
    /** Finds the kicks in whatever plays; `beatId` counts them. */
    KavoronBeat?: {
      tick(now?: number): { ok: boolean; level: number; punch: number; beatId: number; strength: number };
    };
    KavoronDesignStudio?: {
      open(tab?: string): void;
      /** The design that is being edited, and the one in force. */
      draft?: Partial<VisualizerSettings> | null;
      current?: Partial<VisualizerSettings> | null;
    };
    KavoronWallpaper?: { get(): { on: boolean } };
    /** Tells of something that earns a badge and that the server can't see. */
    KavoronBadges?: { ping(kind: string): void };
  }
}
