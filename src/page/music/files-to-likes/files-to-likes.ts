/** Once for every account: likes all songs that the user downloaded when the program didn't stream yet, and thanks who did. */

import { isStreamName, isTrackName } from '../../../shared/track-name';
import { page, state, wrap } from '../../core/page';
import { whenStarted } from '../../core/started';
import { readText, writeText } from '../../core/storage';
import { sameUser } from '../../core/turns';
import { fetchLibrary } from '../library/library-copy';
import { likeAll, refreshFavoritesCache } from '../library/likes';
import { filesMissingInLikes } from '../library/song-likes';
import { type MovedFiles, showThanks } from './thanks';

const markOf = (userId: number) => `kavoron_danke_stream_v1_${userId}`;

const isDownload = (name: string) => isTrackName(name) && !isStreamName(name);

/** Undefined when it failed and is to be tried again. */
async function moveFilesToLikes(): Promise<MovedFiles | undefined> {
  const isTheirs = sameUser();
  const [library, hasLikes] = await Promise.all([fetchLibrary(), refreshFavoritesCache()]);
  if (!library.ok || !hasLikes || !isTheirs()) return undefined;
  const files = state.libraryRawFiles.filter(({ name }) => isDownload(name)).length;
  const missing = filesMissingInLikes().filter(isDownload);
  const added = missing.length > 0 ? await likeAll(missing) : 0;
  const failed = added === 0 && missing.length > 0;
  return failed || !isTheirs() ? undefined : { files, added };
}

/** Whether the guided tour or the news of a version has the user's attention. */
const isBusy = () => document.querySelector('#kavTour, .wn-bg') !== null;
const UNTIL_FREE = 4000;

let running = false;

async function run(): Promise<void> {
  const userId = state.currentAuthUser?.id;
  if (userId === undefined || running || readText(markOf(userId)) === '1') return;
  if (isBusy()) {
    setTimeout(run, UNTIL_FREE);
    return;
  }
  running = true;
  const result = await moveFilesToLikes().catch(() => undefined);
  running = false;
  if (!result) return;
  writeText(markOf(userId), '1');
  if (result.files > 0) showThanks(result);
}

/** After a sign-in the user sees their music first, and after a start the tour or the news, which come before this. */
const AFTER_SIGN_IN = 3000;

export function startFilesToLikes(): void {
  window.KavoronDanke = { run, show: showThanks };
  const beneath = wrap(page, 'hideAuthGate', () => {
    beneath();
    whenStarted(() => setTimeout(run, AFTER_SIGN_IN));
  });
}
