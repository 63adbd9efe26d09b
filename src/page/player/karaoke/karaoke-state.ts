/** What the karaoke studio shows: its track, the tab, the stems' state and the lyrics. */
import type { TrackName } from '../../../shared/records';
import type { Reply } from '../../core/request';
import type { TimedLine } from '../lyrics/timed-lyrics';

export interface StemsStatus {
  /** "error" comes with the `error` of the last attempt, and `ok` all the same. */
  state: 'done' | 'queued' | 'working' | 'none' | 'error';
  /** The program on the user's PC that takes songs apart; any other value means that it doesn't run. */
  helper: 'online' | 'old' | 'offline';
  /** From 1. */
  queue_pos: number;
}

export interface KaraokeState {
  /** Null while the studio is closed. */
  track: TrackName | null;
  /** The player had this track loaded when the studio opened, and gets its position back. */
  fromCurrent: boolean;
  wasPlaying: boolean;
  tab: 'karaoke' | 'remix';
  stems: Reply<StemsStatus> | null;
  lines: readonly TimedLine[];
  plainLyrics: string;
  loadsLyrics: boolean;
  /** The server couldn't say whether there are any. */
  missedLyrics: boolean;
  /** Milliseconds; a positive offset shows the lines earlier. */
  lyricsOffset: number;
  /** The position slider is being dragged, and shows where it would go. */
  seeking: boolean;
}

export const karaoke: KaraokeState = {
  track: null,
  fromCurrent: false,
  wasPlaying: false,
  tab: 'karaoke',
  stems: null,
  lines: [],
  plainLyrics: '',
  loadsLyrics: false,
  missedLyrics: false,
  lyricsOffset: 0,
  seeking: false,
};
