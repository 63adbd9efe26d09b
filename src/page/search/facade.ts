/** What the search and the previews offer modules that can't import them. */
import type { DiscoverTrackRecord } from '../host/discovery';
import type { SearchState } from './found';

export interface PreviewInfo {
  /** The song's id at Deezer. */
  id?: string | number | undefined;
  artist: string;
  title: string;
  /** The address of 30 seconds that came with the song. */
  preview?: string | undefined;
}

export const previewInfo = (hit: DiscoverTrackRecord): PreviewInfo => ({
  id: hit.id ?? hit.deezer_id ?? hit.track_id,
  preview: hit.preview ?? hit.preview_url,
  artist: hit.artist,
  title: hit.title,
});

declare global {
  interface Window {
    KavoronSearch?: {
      /** Opens the search, and looks for the text if there is one. */
      open(text?: string): void;
      close(): void;
    };
    closeKavSearch?(): void;
    /** What was asked and found; only to be read. */
    KavoronSearchState?: Readonly<SearchState>;
    KavoronPreview?: {
      /** A new button that plays the song; it belongs into a cover. */
      button(info: PreviewInfo, extraClass?: string): HTMLButtonElement;
      /** Ends a preview; the music that it paused goes on unless `resume` is false. */
      stop(resume?: boolean): void;
      isPlaying(): boolean;
    };
  }
}
