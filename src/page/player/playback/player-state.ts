/** What the player shares with the whole page. */
import type { TrackName } from '../../../shared/records';
import { provide, state } from '../../core/page';
import { onUserChange } from '../../core/session';
import { readText } from '../../core/storage';
import type { RepeatMode } from '../../server/player-operations';

declare module '../../core/page' {
  interface PageState {
    /** The track that is loaded. */
    currentTrackName: TrackName | null;
    currentQueue: TrackName[];
    /** -1 while nothing was played. */
    currentIndex: number;
    /** The list from which the queue was made, unshuffled. */
    baseQueue: TrackName[];
    shuffleOn: boolean;
    repeatMode: RepeatMode;
    /** Cover addresses by track. */
    queueArtCache: Map<TrackName, string>;
    /** The fullscreen player's design. */
    fsTheme: string;
  }
}
provide(state, {
  currentTrackName: null,
  currentQueue: [],
  currentIndex: -1,
  baseQueue: [],
  shuffleOn: false,
  repeatMode: 'off',
  queueArtCache: new Map<TrackName, string>(),
  fsTheme: readText('kavoron_fs_theme') ?? 'cover',
});

onUserChange(() => {
  state.queueArtCache.clear();
  state.currentQueue = [];
  state.baseQueue = [];
  state.currentIndex = -1;
});
