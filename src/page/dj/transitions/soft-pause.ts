/** Music fades when it pauses, and when it goes on. */
import { API, page, state, wrap } from '../../core/page';
import type { Reply } from '../../core/request';
import { isSeen } from '../../core/seen';
import type { PlayerStateRecord } from '../../server/player-operations';
import { answer } from '../../server/replies';
import { moveTo, setNow } from './gain-curves';
import { levelTarget, resetMainChain } from './loudness';
import { settings } from './transition-settings';
import { busyElsewhere } from './what-follows';

/** In seconds. */
const FADE_OUT = 0.22;
const FADE_IN = 0.35;

let waiting: ReturnType<typeof setTimeout> | undefined;

/** Music that has begun anew isn't paused any more. */
export function forgetPause(): void {
  clearTimeout(waiting);
  waiting = undefined;
}

const isSoft = () => settings.smoothPause && state.mainFadeGain !== null && !busyElsewhere();

export function softenPauses(): void {
  const pause = wrap(API, 'pause', async (): Promise<Reply> => {
    const { audioEl, mainFadeGain } = state;
    if (waiting !== undefined) return answer({});
    if (!isSoft() || audioEl.paused || !isSeen()) return pause();
    moveTo(mainFadeGain?.gain, 0, FADE_OUT);
    waiting = setTimeout(
      async () => {
        waiting = undefined;
        await pause();
        resetMainChain();
      },
      FADE_OUT * 1000 + 10,
    );
    // The player shows at once what was asked for.
    void page.renderNowPlaying();
    return answer({});
  });

  const resume = wrap(API, 'resume', async (): Promise<Reply> => {
    const gain = state.mainFadeGain?.gain;
    const wasFading = waiting !== undefined;
    forgetPause();
    if (!isSoft() || !(state.audioEl.paused || wasFading)) {
      resetMainChain();
      return resume();
    }
    if (!wasFading) setNow(gain, 0);
    try {
      return await resume();
    } finally {
      if (waiting === undefined) moveTo(gain, levelTarget(), FADE_IN);
    }
  });

  const playerState = wrap(API, 'playerState', async (): Promise<PlayerStateRecord> => {
    const now = await playerState();
    return waiting === undefined ? now : { ...now, playing: false };
  });
}
