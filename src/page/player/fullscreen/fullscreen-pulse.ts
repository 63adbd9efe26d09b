/** Lets the background of the fullscreen player breathe with the bass. */

import { API, state } from '../../core/page';
import { byId } from '../../ui/markup/elements';
import { onFullscreenFrames, pace } from '../fullscreen-frames/fullscreen-frames';
import { createMeter } from '../fullscreen-frames/level-meter';
import { heardBass } from '../sound/audio-chain';

const MEASURE_PACE = 150;
/** Measurements without a sound, after which music that plays must be out of this page's hearing. */
const SILENCE = 22;

const meter = createMeter();
/** From 0 to 1, as it was measured last. */
let bassLevel = 0;
let silentTicks = 0;
/** How full the bass is, compared with the last seconds. */
let bass = 0;
let displayLevel = 0;

async function measure(): Promise<void> {
  if (API.getAudioLevel) {
    const { ok, level = 0 } = await API.getAudioLevel().catch(() => ({ ok: false, level: 0 }));
    if (ok) bassLevel = level;
  } else bassLevel = heardBass();
  silentTicks = bassLevel > 0.02 ? 0 : silentTicks + 1;
  bass = meter(bassLevel, (MEASURE_PACE / 1000) * 60);
}

function breath(seconds: number): number {
  const wave =
    0.5 * Math.sin(0.7 * seconds) +
    0.3 * Math.sin(1.31 * seconds + 1.3) +
    0.2 * Math.sin(0.23 * seconds + 0.4);
  return 0.45 + 0.3 * wave;
}

export function startFullscreenPulse(): void {
  const background = byId('fsAmbient');
  let measuredAt = 0;
  let drawnAt = 0;
  let shown = '';
  onFullscreenFrames((now) => {
    if (now - measuredAt >= MEASURE_PACE) {
      measuredAt = now;
      void measure();
    }
    const target = silentTicks > SILENCE && state.lastKnownPlaying ? breath(Date.now() / 1000) : bass;
    // In sixtieths of a second, so that it breathes alike at every pace.
    const frames = Math.min(10, ((now - drawnAt) / 1000) * 60);
    drawnAt = now;
    displayLevel += (target - displayLevel) * (1 - (target > displayLevel ? 0.7 : 0.91) ** frames);
    const scale = (1.08 + 0.32 * displayLevel).toFixed(3);
    const rests = scale === shown && !state.lastKnownPlaying;
    if (scale !== shown) background.style.scale = scale;
    shown = scale;
    return rests ? pace.resting : pace.soft;
  });
}
