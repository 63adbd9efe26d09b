/** How far the server's download is, and what happens with the songs that it brought. */
import { messageOf } from '../../../shared/message-of';
import { isAndroid, isIOS } from '../../core/host';
import { API, page, provide } from '../../core/page';
import { onUserChange } from '../../core/session';
import { joinFacts, t, tf } from '../../core/text';
import { addSidebarBox } from '../../frame/sidebar/sidebar';
import { iosPost } from '../../server/ios-app';
import type { DownloadStateRecord } from '../../server/library-files';
import { byId } from '../../ui/markup/elements';
import { create, html } from '../../ui/markup/markup';
import { showJsError } from '../../ui/notices/failures';
import { autoSyncToPhone } from '../library/phone-files';
import { refreshLibrary } from '../library/refresh-library';
import { hideProgress, POLL_EVERY, stopFollowing } from './follow-download';
import { autoSavePlaylistFromDownload } from './save-playlist';

type Download = Partial<DownloadStateRecord>;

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

async function pollDownloadState(): Promise<void> {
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
    await new Promise((resolve) => setTimeout(resolve, POLL_EVERY));
  }
}

export function startProgress(): void {
  const box = html`<div id="sidebarProgress" hidden><div class="progress" id="sbProgressFill"></div><div class="cut hint" id="sbProgressPhase">–</div></div>`;
  addSidebarBox(create(box), 0);
  provide(page, { pollDownloadState });
  onUserChange(stopFollowing);
}
