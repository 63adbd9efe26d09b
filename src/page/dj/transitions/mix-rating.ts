/** Tells the server how the last mix was: by the user's thumb, or by whether the new song was heard. */

import { state } from '../../core/page';
import { startPoll } from '../../core/poll';
import { requestQuietly } from '../../core/request';
import { onUserChange } from '../../core/session';
import type { LastMix, Transitions } from '../../facades/dj';
import { settings, storeSettings } from './transition-settings';
import { engine } from './transition-state';

const VERSION = 7;

/** In seconds: how long after a mix a skip speaks against it, hearing on speaks for it, and nothing says anything. */
const SKIPPED = 12;
const HEARD = 45;
const TOO_OLD = 600;

/** Whether the server took the rating. What the user does counts once, and not after a thumb. */
async function sendFeedback(
  mix: LastMix,
  rating: 1 | -1,
  kind: 'thumb' | 'skip' | 'listen',
): Promise<boolean> {
  const { id, from, to, smart, tech, bars, bucket } = mix;
  if (!smart || !tech || !bucket || (kind !== 'thumb' && mix.rated)) return false;
  mix.rated = kind;
  if (kind === 'thumb') {
    mix.thumb = rating;
    settings.rated = (settings.rated ?? 0) + 1;
    storeSettings();
  }
  const { ok, n } = await requestQuietly<{ n: number }>('/api/mix/feedback', {
    json: { id, from, to, tech, bars, bucket, rating, kind, v: VERSION },
  });
  if (typeof n === 'number' && engine.learn) engine.learn = { ...engine.learn, n };
  return ok;
}

export const rateLastMix: NonNullable<Transitions['rate']> = (rating, id) => {
  const { lastMix: mix } = engine;
  if (!mix || (id !== undefined && id !== mix.id)) return false;
  void sendFeedback(mix, rating, 'thumb');
  return true;
};

function rateByListening(): void {
  const { lastMix: mix } = engine;
  if (!mix?.smart || !mix.bucket || mix.rated) return;
  const seconds = (Date.now() - mix.at) / 1000;
  if (seconds > TOO_OLD) mix.rated = 'old';
  else if (state.currentTrackName !== mix.to) {
    if (seconds < mix.L + SKIPPED) void sendFeedback(mix, -1, 'skip');
    else mix.rated = 'gone';
  } else if (seconds > mix.L + HEARD && !state.audioEl.paused) void sendFeedback(mix, 1, 'listen');
}

export function startMixRating(): void {
  startPoll(rateByListening, { every: 2000 });
  // The next user hasn't skipped what the former one heard.
  onUserChange(() => {
    engine.lastMix = engine.lastOrder = null;
  });
}
