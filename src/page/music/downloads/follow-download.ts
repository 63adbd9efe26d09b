/** Follows the download that the server runs for the user, and takes over the songs that it brought. */
import { messageOf } from '../../../shared/message-of';
import { wait } from '../../../shared/wait';
import { isAndroid, isIOS } from '../../core/host';
import { API, provide, state } from '../../core/page';
import { type Poll, startPoll } from '../../core/poll';
import { onUserChange } from '../../core/session';
import { joinFacts, t, tf } from '../../core/text';
import { IS_MAIN_WINDOW } from '../../core/windows';
import { addSidebarBox } from '../../frame/sidebar/sidebar';
import { iosPost } from '../../server/ios-app';
import type { DownloadStateRecord } from '../../server/library-operations';
import { byId } from '../../ui/markup/elements';
import { create, html } from '../../ui/markup/markup';
import { showJsError } from '../../ui/notices/failures';
import { autoSyncToPhone } from '../library/phone-files';
import { refreshLibrary } from '../library/refresh-library';
import { autoSavePlaylistFromDownload } from './save-playlist';

declare module '../../core/page' {
  interface PageState {
    /** Runs while a download is followed. */
    pollTimer: Poll | null;
  }
}
provide(state, { pollTimer: null });

const POLL_EVERY = 900;

type Download = Partial<DownloadStateRecord>;

/** Until somebody has dealt with the download's end. */
let isFollowed = false;

/** Shows the download's progress in the sidebar until it ends. */
export function followDownload(): void {
  // Elsewhere the songs would be taken over once more.
  if (!IS_MAIN_WINDOW) return;
  isFollowed = true;
  showProgress();
  state.pollTimer?.stop();
  state.pollTimer = startPoll(pollDownloadState, { every: POLL_EVERY });
}

/** Says whether a download was followed until now. */
function stopFollowing(): boolean {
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

function draw({ phase, status, filename, progress = 0 }: Download): void {
  byId('sbProgressFill').style.setProperty('--at', String(progress / 100));
  byId('sbProgressPhase').textContent = joinFacts(t(phase || status || ''), filename) || '–';
}

/** Brings the files of a finished download to where this host keeps its music. */
async function takeFiles({ completed_files: names = [] }: Download): Promise<void> {
  if (isAndroid) return autoSyncToPhone();
  if (isIOS) iosPost({ type: 'downloadsFinished', names });
  await refreshLibrary();
}

export async function pollDownloadState(): Promise<void> {
  try {
    const download = await API.downloadState();
    draw(download);
    // A poll that rested behind a dialog can come to the same end once more.
    if (download.running !== false || !stopFollowing()) return;
    hideProgress(3000);
    if (download.status !== 'done') return;
    await autoSavePlaylistFromDownload(download);
    await takeFiles(download);
  } catch (failure) {
    showJsError(tf('pollDownloadState-Fehler: {0}', messageOf(failure)));
  }
}

/** Completes when the server's download has ended, for downloads one after the other. */
export async function waitForCurrentDownload(): Promise<void> {
  for (;;) {
    const download = await API.downloadState().catch(() => undefined);
    if (!download) return;
    draw(download);
    if (!download.running) {
      if (download.status === 'done') await takeFiles(download);
      return;
    }
    await wait(POLL_EVERY);
  }
}

export function startProgress(): void {
  const box = html`<div id="sidebarProgress" hidden><div class="progress" id="sbProgressFill"></div><div class="cut hint" id="sbProgressPhase">–</div></div>`;
  addSidebarBox(create(box), 0);
  onUserChange(stopFollowing);
}
