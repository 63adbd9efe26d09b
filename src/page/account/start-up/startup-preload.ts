/**
 * Fills the library and prepares the newest covers while the loading screen is up and the window still hidden, tells
 * the loading screen how far it is, and lets the window show in the end, whatever went wrong.
 */
import type { DesktopBridge } from '../../../shared/bridge';
import type { TrackName } from '../../../shared/records';
import { API, state } from '../../core/page';
import { whenFirstStarted } from '../../core/started';
import { t, tf } from '../../core/text';
import { createTurns } from '../../core/turns';
import { IS_MINI_WINDOW } from '../../core/windows';
import {
  applyLibraryFiles,
  ensureLibraryMeta,
  fetchLibrary,
  loadLibraryCache,
} from '../../music/library/library-copy';
import { renderLibraryList } from '../../music/library/library-modes';
import { loadLikesCopy, refreshFavoritesCache } from '../../music/library/likes';
import { prepareCover } from '../../ui/lists/covers';
import { foreseeUser } from '../sign-in/sign-in-check';

/** The longest waits, in milliseconds. */
const LIBRARY_WAIT = 8000;
const COVER_WAIT = 3500;
const DRAWING_WAIT = 2000;
const COVER_COUNT = 24;

type Report = (fraction: number, text: string) => void;

/** `signInChecked` completes when it is clear enough who is signed in. */
export async function runStartupPreload(signInChecked: Promise<void>): Promise<void> {
  const bridge = window.DesktopBridge;
  if (!bridge?.appReady || IS_MINI_WINDOW) return signInChecked;
  await new Promise<void>(whenFirstStarted);
  foreseeUser();
  if (!state.currentAuthUser) await signInChecked;
  try {
    await preload(reportTo(bridge), signInChecked);
  } catch (failure) {
    console.warn('[Kavoron]', failure);
  }
  performance.mark('kavoron-ready');
  bridge.appReady();
}

/** Reports never go back: a cover may arrive after the wait for it is over. */
function reportTo(bridge: DesktopBridge): Report {
  let reached = 0;
  return (fraction, text) => {
    if (fraction < reached) return;
    reached = fraction;
    try {
      bridge.splashProgress(fraction, text, state.currentAuthUser?.name ?? '');
    } catch {
      // The loading screen only decorates the wait.
    }
  };
}

async function preload(report: Report, signInChecked: Promise<void>): Promise<void> {
  const askToSignIn = () => report(1, t('Bitte anmelden'));
  if (!state.currentAuthUser) return askToSignIn();
  report(0.12, t('Verbinde mit Server …'));
  const copy = loadLibraryCache();
  const hasCopy = copy !== undefined && copy.length > 0;
  if (hasCopy) applyLibraryFiles(copy);
  loadLikesCopy();
  void refreshFavoritesCache();
  report(hasCopy ? 0.35 : 0.2, hasCopy ? t('Bibliothek bereit') : t('Bibliothek wird geladen …'));

  if (!hasCopy) {
    const fetched = within(LIBRARY_WAIT, fetchLibrary());
    // Who has to sign in needn't wait for the library of before.
    await signInChecked;
    if (!state.currentAuthUser) return askToSignIn();
    await fetched;
  }
  report(0.4, tf('{0} Titel gefunden', state.libraryRawFiles.length));

  const covers = prepareCovers(report);
  // The rows are drawn while the covers are on their way.
  if (state.libraryRawFiles.length > 0) await within(DRAWING_WAIT, renderLibraryList());
  await within(COVER_WAIT, covers);
  // With a copy at hand the server's list may come whenever it likes.
  if (hasCopy) void ensureLibraryMeta(true);
  report(0.95, t('Fast fertig …'));
  await signInChecked;
  if (!state.currentAuthUser) return askToSignIn();

  const count = state.libraryRawFiles.length;
  report(1, count > 0 ? tf('{0} Titel bereit', count) : t('Bereit'));
}

/** Waits for the work to end, well or not, but no longer than this. */
async function within(milliseconds: number, work: Promise<unknown> | undefined): Promise<void> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const limit = new Promise((resolve) => {
    timer = setTimeout(resolve, milliseconds);
  });
  await Promise.race([limit, work]).catch((failure) => console.warn('[Kavoron]', failure));
  clearTimeout(timer);
}

const turn = createTurns();

async function prepareCovers(report: Report): Promise<void> {
  const isCurrent = turn();
  const newest = state.libraryRawFiles
    .toSorted((a, b) => (b.modified ?? 0) - (a.modified ?? 0))
    .slice(0, COVER_COUNT);
  let done = 0;
  const prepare = async (name: TrackName) => {
    const { ok, art } = await API.getAlbumArt(name);
    if (!ok || !art) return;
    if ((await prepareCover(name)) && isCurrent()) state.queueArtCache.set(name, art);
    done++;
    report(0.4 + (0.5 * done) / newest.length, tf('Cover werden vorbereitet · {0}/{1}', done, newest.length));
  };
  await Promise.allSettled(newest.map(({ name }) => prepare(name)));
}
