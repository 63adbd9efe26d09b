/** Live DJs, their profiles and recordings: who is on air, and watching them. */
import './on-air.css';
import { state } from '../../core/page';
import { startPoll } from '../../core/poll';
import { onSignInChange } from '../../core/session';
import { whenLoaded } from '../../core/started';
import { addTab } from '../../frame/views/views';
import { directory, loadDirectory, loadRecordings, onDirectoryChange } from './directory';
import { buildDirectoryView, drawDirectory } from './directory-view';
import { openProfile } from './dj-profile';
import { startLiveNotices } from './live-notice';
import { startManagerSwitch } from './manager-switch';
import { ON_AIR } from './on-air-tabs';
import { stopWithPage } from './own-broadcast';

const OPEN_PACE = 8000;
const CLOSED_PACE = 60_000;

export function startOnAir(): void {
  const { view, setBadge } = addTab(...ON_AIR);
  const isOpen = () => view.classList.contains('active');
  buildDirectoryView(view);
  startManagerSwitch(drawDirectory);
  startLiveNotices();
  stopWithPage();
  // This replaces the whole object, so whatever else hangs on it must be added after startOnAir
  // has run.
  window.KavoronOnAir = { profile: openProfile };

  onDirectoryChange(() => {
    // The badge counts even while the view is closed; the drawing waits until it is open, and
    // "shown" then catches up.
    setBadge(directory().found?.live.length ?? 0);
    if (isOpen()) drawDirectory();
  });
  whenLoaded(() => {
    // Nobody needs the count at the tab before somebody has signed in.
    const load = () => (state.currentAuthUser || isOpen() ? loadDirectory() : undefined);
    // The pace is a function, so that it can follow the view: 8 seconds while open, 60 while
    // closed.
    const poll = startPoll(load, {
      every: () => (isOpen() ? OPEN_PACE : CLOSED_PACE),
      hidden: 'pause',
    });
    onSignInChange(poll.now);
    view.addEventListener('shown', poll.now);
  });
  // Draws what is already at hand without waiting for the poll's reply; set outside whenLoaded, it
  // also serves a view that opens before then.
  view.addEventListener('shown', () => {
    drawDirectory();
    void loadRecordings();
  });
}
