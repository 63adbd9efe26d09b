/** While a friend's music plays, the player's buttons rest; a press on one says why. */
import { servedSource } from '../../player/playback/sources';
import { onPlayingChange } from '../../player/playback/what-plays';
import { followedUser, sayWhoLeads } from './following';

const CONTROLS =
  '#dtbShuffleBtn, #dtbPrevBtn, #dtbPlayBtn, #dtbNextBtn, #dtbRepeatBtn, #dtbSeek, #npPlayBtn, #npSeek, #shuffleBtn, #fsPrevBtn, #fsPlayBtn, #fsNextBtn, #repeatBtn, #fsSeek';

/** The friend's music may itself rest, while an uploaded song plays that has the buttons. */
const isLocked = (): boolean => {
  const user = followedUser();
  return user !== undefined && servedSource() === user.source.served;
};

function refuse(event: Event): void {
  if (!isLocked() || !(event.target instanceof Element) || !event.target.closest(CONTROLS)) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  if (event.type === 'click') sayWhoLeads();
}

export function startLockedTransport(): void {
  for (const type of ['pointerdown', 'click']) window.addEventListener(type, refuse, true);
  onPlayingChange(() => {
    const locked = isLocked();
    document.body.classList.toggle('listening-along', locked);
    for (const control of document.querySelectorAll(CONTROLS)) {
      if (locked) control.ariaDisabled = 'true';
      else control.removeAttribute('aria-disabled');
    }
  });
}
