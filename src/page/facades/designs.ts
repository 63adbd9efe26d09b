/** What the designs offer the rest of the page. */
import type { VisualizerSettings } from '../player/visualizer/visualizer-look';

declare global {
  interface Window {
    KavoronDesignStudio?: {
      open(tab?: string): void;
      /** The design that is being edited, and the one in force. */
      draft?: Partial<VisualizerSettings> | null;
      current?: Partial<VisualizerSettings> | null;
    };
    KavoronWallpaper?: { get(): { on: boolean } };
  }
}
