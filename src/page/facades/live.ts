/** What On Air and the streamer tools offer the rest of the page. */
import type { OverlayDesign } from '../../shared/stream-overlay';

declare module '../core/page' {
  interface PageOperations {
    /** Shows or hides what only streamers need. */
    toggleStreamerModeUi?(enabled: boolean): void;
  }
}

declare global {
  interface Window {
    KavoronOnAir?: {
      /** Watch a DJ's broadcast or recording, or read who they are. */
      watch(userId: number): void;
      vod(recordingId: string | number): void;
      profile(userId: number): void;
      close(): void;
      closeVod(): void;
    };
    /** Designs the overlay for streaming software; only in the desktop program. */
    KavoronStreamStudio?: { open(tab?: string): void; close(): void; config(): OverlayDesign };
  }
}
