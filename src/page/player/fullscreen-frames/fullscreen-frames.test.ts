// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { openEmptyPage } from '../../../../test/page';
import { byId } from '../../ui/markup/elements';
import { onFullscreenFrames, pace } from './fullscreen-frames';

// The class is set without the 'shown' event, so only the check that onFullscreenFrames makes at
// its own start can begin the frames.
it('draws for a player that shows already', async () => {
  openEmptyPage();
  byId('fsPlayer').classList.add('show');
  const draw = vi.fn(() => pace.resting);
  onFullscreenFrames(draw);
  await vi.waitFor(() => expect(draw).toHaveBeenCalled());
});
