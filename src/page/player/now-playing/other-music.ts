import { state } from '../../core/page';
import { isRunning, type PlayingState, servedSource } from '../playback/sources';

/** What the player's bars show in place of the own queue: a station, a jam, a friend's music …; undefined without one. */
export function otherMusic(): PlayingState | undefined {
  const now = servedSource()?.now?.();
  if (now || !isRunning('along')) return now;
  const { currentTrackName, audioEl } = state;
  return {
    current: currentTrackName ?? '',
    art: '',
    playing: !audioEl.paused,
    position_ms: audioEl.currentTime * 1000,
    duration_ms: (audioEl.duration || 0) * 1000,
  };
}
