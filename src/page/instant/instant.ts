/** Any song plays at once, as a stream, and similar ones follow: publishes `window.KavoronSofort`. */
import { startFeedback } from './feedback';
import { isLiked, like } from './likes';
import { infoForLink, playLink } from './links';
import { listen, playList } from './play';
import { prepareAhead, startPreparing, warm } from './prepare';
import { fillRadio, radioNow, startAutoplay } from './radio';
import { startRadioPopover } from './radio-popover';
import { cfg } from './settings';
import { smartSet, smartShuffle } from './smart-shuffle';
import { S } from './stream-names';
import { saveCur, startStreamOnly } from './stream-only';
import { drawControls, startTopBar } from './top-bar';

export function startInstantPlay(): void {
  window.KavoronSofort = {
    S,
    listen,
    playList,
    like,
    isLiked,
    canDownload: () => false,
    saveCur,
    radioNow,
    fillRadio,
    cfg,
    smartShuffle,
    smartSet,
    prepareAhead,
    warm,
    playLink,
    infoForLink,
  };
  startStreamOnly();
  startRadioPopover(drawControls);
  startTopBar();
  startAutoplay();
  startPreparing();
  startFeedback(drawControls);
}
