/** Which song the audience is told. */
import type { TrackName } from '../../../shared/records';
import { state } from '../../core/page';
import { otherMusic } from '../../player/now-playing/other-music';
import { cfg } from './manager-settings';
import { screenLoopback } from './manager-state';

/** Position and duration are in milliseconds. */
interface CurrentTrack {
  name: TrackName | null;
  pos: number;
  dur: number;
  playing: boolean;
}

/** What the player plays, as its bars show it. */
export function curTrack(): CurrentTrack {
  const other = otherMusic();
  if (other) {
    const { current, position_ms: pos, duration_ms: dur, playing } = other;
    return { name: current || null, pos: pos || 0, dur: dur || 0, playing };
  }
  const { lastPlaySnapshot: last, currentTrackName: name, audioEl } = state;
  return last.name
    ? { name: last.name, pos: last.position_ms, dur: last.duration_ms, playing: state.lastKnownPlaying }
    : { name: name || null, pos: 0, dur: 0, playing: Boolean(name) && !audioEl.paused };
}

/** Nothing while the music isn't part of the broadcast, or comes with all that the PC plays. */
export const shownTrack = (): CurrentTrack =>
  cfg.musicOn && !screenLoopback() ? curTrack() : { name: null, pos: 0, dur: 0, playing: true };
