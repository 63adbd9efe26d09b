/** Starts the page: one module after the other, each to its end. A module that fails doesn't take the others along. */
import './ui/style/index.css';
import { allStarted } from './core/started';
import { modules } from './modules';

for (const [start, runs] of modules) {
  if (!runs) continue;
  try {
    start();
  } catch (failure) {
    reportError(failure);
  }
}
allStarted();
