/**
 * Ticks for the picture, and for whatever follows a broadcast: while the view shows or a broadcast runs, and also when
 * nobody sees the page.
 */
import { byId } from '../../../ui/markup/elements';
import { tellManager } from '../manager-events';
import { manager } from '../manager-state';
import { compCfg } from './broadcast-picture';
import { drawPagePicture, perf } from './page-picture';

/** In milliseconds; a page that paints the picture itself needs more ticks. */
const PAINTING_PACE = 33;
const PACE = 100;
const BEAT = 500;

interface Ticker {
  /** Asks for the next tick. */
  next(): void;
  stop(): void;
}

let ticker: Ticker | undefined;
let beatAt = 0;

const pace = () => (manager.comp ? PACE : PAINTING_PACE);

function pageTicker(): Ticker {
  const timer = setInterval(tick, PAINTING_PACE);
  return { next() {}, stop: () => clearInterval(timer) };
}

function makeTicker(): Ticker {
  try {
    const worker = new Worker(new URL('./ticker-worker.ts', import.meta.url), {
      type: 'module',
    });
    worker.addEventListener('message', tick);
    worker.addEventListener('error', () => {
      worker.terminate();
      if (ticker) ticker = pageTicker();
    });
    return { next: () => worker.postMessage(pace()), stop: () => worker.terminate() };
  } catch {
    return pageTicker();
  }
}

function startTicker(): void {
  if (ticker) return;
  ticker = makeTicker();
  ticker.next();
}

/** A broadcast keeps it running. */
function stopTicker(): void {
  if (manager.sid !== null) return;
  ticker?.stop();
  ticker = undefined;
}

function tick(): void {
  if (manager.sid === null && !byId('view-onairmgr').classList.contains('active')) {
    stopTicker();
    return;
  }
  const startedAt = performance.now();
  try {
    tickInner(startedAt);
  } finally {
    perf.lag = 0.9 * perf.lag + 0.1 * (performance.now() - startedAt);
    ticker?.next();
  }
}

function tickInner(now: number): void {
  if (!manager.comp) drawPagePicture();
  if (now - beatAt <= BEAT) return;
  beatAt = now;
  compCfg();
  tellManager('beat');
}

export function startPictureClock(): void {
  byId('view-onairmgr').addEventListener('shown', startTicker);
  startTicker();
}
