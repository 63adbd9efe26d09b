/** What the track analysis offers the rest of the page. */
import type { TrackName } from '../../shared/records';

declare global {
  interface Window {
    KavoronMixAnalyzer?: { get(name: TrackName): { bpm?: number; confidence?: number } | null | undefined };
    /** Finds the kicks in whatever plays; `beatId` counts them. */
    KavoronBeat?: {
      tick(now?: number): { ok: boolean; level: number; punch: number; beatId: number; strength: number };
    };
  }
}
