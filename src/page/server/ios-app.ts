/** The iOS app: it plays with a player of its own, which gets messages and reports what it does. */
import type { TrackName } from '../../shared/records';
import { page, provide, state } from '../core/page';
import type { RepeatMode } from './player-operations';

export type IosMessage =
  | { type: 'setQueue'; names: readonly TrackName[]; startIndex: number; token: string }
  | { type: 'updateQueue'; names: readonly TrackName[]; startIndex: number }
  | { type: 'next' | 'prev' | 'pause' | 'resume' | 'stop' }
  | { type: 'seek'; ms: number }
  | { type: 'setRepeatMode'; mode: RepeatMode }
  | { type: 'deleteLocal'; name: TrackName }
  | { type: 'downloadsFinished'; names: readonly TrackName[] };

declare module '../core/page' {
  interface PageState {
    /** What the iOS app's player last reported. */
    iosPlaying: boolean;
    iosEnded: boolean;
    iosPositionMs: number;
    iosDurationMs: number;
    /** The tracks that the iOS app holds on the phone. */
    iosLocalFiles: ReadonlySet<TrackName>;
  }
  interface PageOperations {
    /** Called by the iOS app whenever its player changes. */
    receiveNativePlayback(
      positionMs?: number,
      durationMs?: number,
      playing?: unknown,
      ended?: unknown,
      trackName?: TrackName,
    ): void;
    /** Called by the iOS app at its start and after each download. */
    receiveLocalFiles(names?: readonly TrackName[]): void;
  }
}
provide(state, {
  iosPlaying: false,
  iosEnded: false,
  iosPositionMs: 0,
  iosDurationMs: 0,
  iosLocalFiles: new Set<TrackName>(),
});

/** There is no answer; a message that can't be sent is lost. */
export function iosPost(message: IosMessage): void {
  try {
    window.webkit?.messageHandlers?.kavoron?.postMessage(message);
  } catch (failure) {
    console.warn('[Kavoron]', failure);
  }
}

provide(page, {
  receiveNativePlayback(positionMs, durationMs, playing, ended, trackName) {
    state.iosPositionMs = positionMs || 0;
    state.iosDurationMs = durationMs || 0;
    state.iosPlaying = Boolean(playing);
    state.iosEnded = Boolean(ended);
    if (trackName && trackName !== state.currentTrackName) {
      state.currentTrackName = trackName;
      const index = state.currentQueue.indexOf(trackName);
      if (index >= 0) state.currentIndex = index;
    }
    page.renderNowPlaying?.();
    page.renderQueuePanel?.();
  },
  receiveLocalFiles(names) {
    state.iosLocalFiles = new Set(names);
  },
});
