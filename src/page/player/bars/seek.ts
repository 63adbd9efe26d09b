/** Makes a bar of the player a control that seeks. */

import { clamp } from '../../../shared/clamp';
import { haptic } from '../../core/haptic';
import { page } from '../../core/page';
import { t } from '../../core/text';
import { makeSlider } from '../../ui/controls/slider';
import { canSeek, playingState, seekTo } from '../playback/transport';
import { animateFill, shownDuration } from './seek-motion';

/** Milliseconds that an arrow key moves. */
const STEP = 5000;

export async function seekToShare(share: number): Promise<void> {
  const { duration_ms } = await playingState();
  if (duration_ms) await seekTo(Math.floor(duration_ms * share));
}

/** `seekTo` is asked for a share from 0 to 1. The fill keeps to the pointer until it has done so. */
export function makeSeekable(
  track: HTMLElement,
  fillElement: HTMLElement,
  seekTo: (share: number) => Promise<void> = seekToShare,
): void {
  const fill = animateFill(fillElement, track);
  const show = (share: number) => fill.hold(share * 100);
  let newest = 0;

  async function seek(share: number): Promise<void> {
    const mine = ++newest;
    show(share);
    try {
      await seekTo(share);
    } finally {
      if (mine === newest && !track.classList.contains('dragging')) fill.letGo();
    }
    haptic(8);
    await page.renderNowPlaying();
  }

  makeSlider(track, t('Wiedergabeposition'), {
    refuses: () => !canSeek(),
    press: show,
    move: show,
    release: seek,
    cancel: () => fill.letGo(),
    step(direction) {
      const duration = shownDuration();
      const share = fill.position / 100 + (direction * STEP) / duration;
      if (duration) void seek(clamp(share));
    },
  });
}
