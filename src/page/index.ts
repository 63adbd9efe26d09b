/** Starts the page: one module after the other, each to its end. A module that fails doesn't take the others along. */
import './ui/style/index.css';
import { wait } from '../shared/wait';
import { joinSession } from './core/session';
import { allStarted, firstStarted, loadingGoesOn, startLoaded, whenLoaded } from './core/started';
import { IS_MINI_WINDOW } from './core/windows';
import { type Modules, modules } from './modules';

function start(modules: Modules): void {
  for (const [start, runs] of modules) {
    if (!runs) continue;
    try {
      start();
    } catch (failure) {
      reportError(failure);
    }
  }
}

/** Milliseconds until the next try, where a browser's line was down. */
const FETCH_AGAIN = 5000;

async function fetchLater(): Promise<Modules> {
  try {
    return (await import('./later-modules')).laterModules;
  } catch (failure) {
    reportError(failure);
    await wait(FETCH_AGAIN);
    return fetchLater();
  }
}

async function startLater(): Promise<void> {
  // The mini-player has none of them.
  if (!IS_MINI_WINDOW) {
    await joinSession(async () => {
      const later = await fetchLater();
      // As at the page's start, their listeners hear of the user before anything is loaded.
      loadingGoesOn();
      start(later);
    }).catch(reportError);
  }
  startLoaded();
  allStarted();
}

/**
 * Off the script's own stack: the first request or failure on it would have the engine read the whole script once more,
 * for its line numbers.
 */
queueMicrotask(() => {
  start(modules);
  firstStarted();
  whenLoaded(startLater);
});
