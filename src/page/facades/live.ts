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
      /** Shows who a DJ is. */
      profile(userId: number): void;
      /** Opens a DJ's broadcast. The players add this and what follows. */
      watch?(userId: number): void;
      close?(): void;
      /** The DJ whose broadcast is open. */
      watched?(): number | undefined;
      vod?(recordingId: number): void;
      closeVod?(): void;
    };
    /** Designs the overlay for streaming software; only in the desktop program. */
    KavoronStreamStudio?: { open(tab?: string): void; close(): void; config(): OverlayDesign };
  }
}
