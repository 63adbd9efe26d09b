/** Tells the server which songs were skipped and which were heard to their end, so that it learns the user's taste. */
import type { TrackName } from '../../../shared/records';
import { state } from '../../core/page';
import { startPoll } from '../../core/poll';
import { requestQuietly } from '../../core/request';
import { onUserChange } from '../../core/session';
import { playsElsewhere } from '../../player/playback/what-plays';

const LOOK_EVERY = 1000;
/** In seconds; shorter songs say nothing. */
const SHORTEST = 60;

interface Heard {
  name: TrackName;
  /** In seconds. */
  position: number;
  length: number;
}
const nothing: Heard = { name: '', position: 0, length: 0 };
let heard = nothing;

function judge({ position, length }: Heard): 'skip' | 'full' | undefined {
  if (length <= SHORTEST) return undefined;
  if (position < Math.min(30, length / 4)) return 'skip';
  return position > 0.85 * length ? 'full' : undefined;
}

/** `onTrackChange` hears of every change of the current track, whoever made it. */
export function startFeedback(onTrackChange: () => void): void {
  startPoll(
    () => {
      const name = state.currentTrackName ?? '';
      if (name === heard.name) {
        const { currentTime: position, duration } = state.audioEl;
        // Of what another device plays, that one tells.
        heard = playsElsewhere()
          ? { ...nothing, name }
          : { name, position, length: duration || heard.length };
        return;
      }
      const action = heard.name && judge(heard);
      if (action) void requestQuietly('/api/play/feedback', { json: { name: heard.name, action } });
      heard = { ...nothing, name };
      onTrackChange();
    },
    { every: LOOK_EVERY },
  );
  onUserChange(() => {
    heard = nothing;
  });
}
