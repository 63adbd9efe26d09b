/** Songs that viewers wish for in the stream's chat. */
import './song-requests.css';
import { page, wrap } from '../../core/page';
import { startPoll } from '../../core/poll';
import { onSignInChange } from '../../core/session';
import { whenLoaded } from '../../core/started';
import { addTab, HOME, openView } from '../../frame/views/views';
import { onPlayingChange } from '../../player/playback/what-plays';
import { isStreamer } from '../streamer-mode/is-streamer';
import { loadRequests } from './request-loading';
import { reportRequests } from './request-reports';
import { onRequestsChange, songRequests } from './request-state';
import { buildRequestsView, drawRequestsView } from './requests-view';
import { startRuleChanges } from './rule-changes';
import { STREAMING } from './song-requests-tab';

/** In milliseconds. */
const OPEN_PACE = 2500;
const CLOSED_PACE = 10_000;
const REPORT_PACE = 2500;

export function startSongRequests(): void {
  const { tab, view, setBadge } = addTab(...STREAMING);
  const isOpen = () => view.classList.contains('active');
  buildRequestsView(view);
  startRuleChanges();

  onRequestsChange(() => {
    const waiting = songRequests().found?.requests.filter(({ status }) =>
      ['ready', 'loading', 'searching'].includes(status),
    );
    setBadge(waiting?.length ?? 0);
    if (isOpen()) drawRequestsView();
  });
  view.addEventListener('shown', () => {
    drawRequestsView();
    void loadRequests(true);
  });

  let load = () => {};
  const showTab = () => {
    tab.hidden = !isStreamer();
    if (tab.hidden && isOpen()) openView(HOME);
    if (!tab.hidden && !songRequests().found) load();
  };
  if (page.toggleStreamerModeUi) {
    const beneath = wrap(page, 'toggleStreamerModeUi', (enabled) => {
      beneath(enabled);
      showTab();
    });
  }
  // The switch was turned in another window.
  window.addEventListener('storage', showTab);
  showTab();

  whenLoaded(() => {
    const poll = startPoll(() => loadRequests(), { every: () => (isOpen() ? OPEN_PACE : CLOSED_PACE) });
    load = poll.now;
    onSignInChange(load);
    // The view has just loaded them, and the next look comes at its pace.
    view.addEventListener('shown', poll.resume);
    startPoll(reportRequests, { every: REPORT_PACE });
    onPlayingChange(reportRequests);
  });
}
