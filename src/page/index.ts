/** Starts the page: one module after the other, each to its end. A module that fails doesn't take the others along. */
import './ui/style/index.css';
import { allStarted } from './core/started';
import { modules } from './modules';

/**
 * Off the script's own stack: the first request or failure on it would have the engine read the whole script once more,
 * for its line numbers.
 */
queueMicrotask(() => {
  for (const [start, runs] of modules) {
    if (!runs) continue;
    try {
      start();
    } catch (failure) {
      reportError(failure);
    }
  }
  allStarted();
});
