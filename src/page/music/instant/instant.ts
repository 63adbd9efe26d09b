/** Any song plays at once, as a stream, and similar ones follow: publishes `window.KavoronSofort`. */
import { isStreamName, streamName, stripExt, videoIdOf } from '../../../shared/track-name';
import { fillRadio, radioNow, startAutoplay } from './autoplay';
import { startRadioPopover } from './autoplay-popover';
import { autoplaySettings } from './autoplay-settings';
import { drawControls, radioButton, startTopBar } from './instant-controls';
import { isLiked, like } from './instant-likes';
import { listen, playSongs } from './instant-play';
import { infoForLink, playLink } from './pasted-links';
import { prepareAhead, startPreparing, warm } from './prepare-streams';
import { smartSet, smartShuffle } from './smart-shuffle';
import { saveCur, startStreamOnly } from './stream-only';
import { startFeedback } from './taste-feedback';

export function startInstantPlay(): void {
  window.KavoronSofort = {
    S: { is: isStreamName, disp: stripExt, vid: videoIdOf, name: streamName },
    listen,
    playList: playSongs,
    like,
    isLiked,
    canDownload: () => false,
    saveCur,
    radioNow,
    fillRadio,
    cfg: autoplaySettings,
    smartShuffle,
    smartSet,
    prepareAhead,
    warm,
    playLink,
    infoForLink,
  };
  startStreamOnly();
  startTopBar();
  startRadioPopover(radioButton, drawControls);
  startAutoplay();
  startPreparing();
  startFeedback(drawControls);
}
