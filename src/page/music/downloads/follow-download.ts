/** Follows the download that the server runs for the user. */

import { page, provide, state } from '../../core/page';
import { type Poll, startPoll } from '../../core/poll';
import { byId } from '../../ui/markup/elements';

declare module '../../core/page' {
  interface PageState {
    /** Runs while a download is followed. */
    pollTimer: Poll | null;
  }
  interface PageOperations {
    /** Shows how far the download is. Only the main window has it, so that nothing is taken over twice. */
    pollDownloadState?(): Promise<void>;
  }
}
provide(state, { pollTimer: null });

export const POLL_EVERY = 900;

/** Until somebody has dealt with the download's end. */
let isFollowed = false;

/** Shows the download's progress in the sidebar until it ends. */
export function followDownload(): void {
  if (!page.pollDownloadState) return;
  isFollowed = true;
  showProgress();
  state.pollTimer?.stop();
  state.pollTimer = startPoll(() => page.pollDownloadState?.(), { every: POLL_EVERY });
}

/** Says whether a download was followed until now. */
export function stopFollowing(): boolean {
  const wasFollowed = isFollowed;
  isFollowed = false;
  state.pollTimer?.stop();
  state.pollTimer = null;
  return wasFollowed;
}

export function showProgress(): void {
  byId('sidebarProgress').hidden = false;
}

/** Leaves a moment to read how it ended. */
export function hideProgress(delay: number): void {
  setTimeout(() => {
    byId('sidebarProgress').hidden = !isFollowed;
  }, delay);
}
