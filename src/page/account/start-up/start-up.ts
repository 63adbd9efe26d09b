/** What the page does by itself when it starts: its first requests, the sign-in, and the library before it shows. */

import { wait } from '../../../shared/wait';
import { isAndroid } from '../../core/host';
import { API, state } from '../../core/page';
import { startLoaded, whenFirstStarted } from '../../core/started';
import { writeText } from '../../core/storage';
import { IS_MINI_WINDOW } from '../../core/windows';
import { refreshServerIndicator } from '../../frame/window/header';
import { followDownload } from '../../music/downloads/follow-download';
import { refreshLibrary } from '../../music/library/refresh-library';
import { checkAuthOnLoad } from '../sign-in/sign-in-check';
import { runStartupPreload } from './startup-preload';

const MAIN_SERVER_IP = window.KavoronConfig?.mainServerIp ?? '';
const MAIN_SERVER_PORT = '7432';

export function startUp(): void {
  document.body.dataset['fsTheme'] = state.fsTheme;
  // A setting that is no more.
  writeText('kavoron_bongocat', null);
  if (IS_MINI_WINDOW) whenFirstStarted(hideLargeParts);
  void refreshServerIndicator();
  void initFolderCheck();
  void resumeOngoingDownloadIfAny();
  void signInAndLoad();
}

/** Elements that only hide by a style rule could come back by another one. */
function hideLargeParts(): void {
  for (const part of document.querySelectorAll<HTMLElement>('.main-only, #eqPanel')) {
    part.style.setProperty('display', 'none', 'important');
  }
}

async function signInAndLoad(): Promise<void> {
  // Elsewhere nothing delays the question who is signed in: it is answered while the features start.
  if (isAndroid) await ensureMainServerConfigured();
  // After a failure the sign-in screen stays, which covers the page from the start.
  await runStartupPreload(checkAuthOnLoad().catch((failure) => console.warn('[Kavoron]', failure)));
  startLoaded();
}

/** A phone app that knows no server yet gets the main one. */
async function ensureMainServerConfigured(): Promise<void> {
  try {
    const { ip } = await API.getServerConfig();
    if (!ip) await API.setServer(MAIN_SERVER_IP, MAIN_SERVER_PORT);
  } catch (failure) {
    console.warn('[Kavoron]', failure);
  }
}

/** A phone app without a music folder asks the user for one. */
async function initFolderCheck(): Promise<void> {
  if (!isAndroid) return;
  const { has } = await API.hasMusicFolder();
  if (has !== false) return;
  await wait(500);
  await API.pickMusicFolder();
  await refreshLibrary();
}

/** A download goes on while the program is closed; it is asked for without a sign-in too. */
async function resumeOngoingDownloadIfAny(): Promise<void> {
  try {
    const { running } = await API.downloadState();
    if (running) followDownload();
  } catch {
    // Nothing to show.
  }
}
