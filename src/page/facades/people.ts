/** What friends, jams and quests offer the rest of the page. */
import type { TrackName } from '../../shared/records';

declare module '../core/page' {
  interface PageState {
    /** While active, a friend's music plays here and the user's own transport rests. */
    listenAlongState?: { active: boolean; userId: number | null; lastTrack: TrackName | null };
    jamState?: { inJam: boolean };
  }
  interface PageOperations {
    stopListenAlong?(): void;
    leaveJam?(silent?: boolean): Promise<void>;
    /** Comes with the jam; a failure shows on its view. */
    joinJamWithCode?(code: string): Promise<void>;
  }
}

declare global {
  interface Window {
    /** Tells of something that earns a badge and that the server can't see. */
    KavoronBadges?: { ping(kind: string): void };
    /** Playlists that friends share, with a player of their own. */
    KavoronGemeinsam?: { pause(): void };
  }
}
