/** What the library asks of modules that are still to come; the module that brings an entry takes its line along. */
import type { TrackName } from '../../shared/records';
import '../instant/facade';

declare module '../core/page' {
  interface PageOperations {
    startAutoRadio?(name: TrackName): Promise<void>;
    identifyLibrarySong?(name: TrackName): Promise<void>;
  }
}

declare global {
  interface Window {
    /** Takes playlists and likes over from other services; `text` is a link or a list of titles. */
    KavoronImport?: { open(options?: { text?: string }): void };
  }
}
