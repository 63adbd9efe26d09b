/** What the functions of this folder use of the place where a DJ sets up a broadcast. */
import type { Reply, RequestOptions } from '../../core/request';
import type { QualitySettings } from './stream-quality';

export interface BroadcastDesk {
  /** The DJ's settings; whoever changes them here calls `applyQuality`. */
  readonly cfg: QualitySettings;
  /** Asks the server's On Air module. */
  ask<Fields>(path: string, options?: RequestOptions): Promise<Reply<Fields>>;
  isLive(): boolean;
  /** Stores the settings, gives the studio's picture its size, and shows what has changed. */
  applyQuality(): void;
  /** Shows what the automatic choice has found, or that it is looking. */
  showAutoInfo(text: string): void;
  /** Starts the connection test, and shows that one runs. */
  testButton(): HTMLButtonElement | null;
}
