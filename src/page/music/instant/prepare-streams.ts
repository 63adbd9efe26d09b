/** Tells the server which streams will be wanted soon, so that they start at once. */

import type { TrackName } from '../../../shared/records';
import { isStreamName } from '../../../shared/track-name';
import { state } from '../../core/page';
import { startPoll } from '../../core/poll';
import { requestQuietly } from '../../core/request';

const PREPARED = 5;
const PREPARE_EVERY = 2500;
const PREPARE_DELAY = 400;

const WARM_LASTS = 30 * 60 * 1000;
const WARM_DELAY = 250;
const WARM_AT_ONCE = 24;
const HOVER_DELAY = 120;

/** The coming songs that were last looked at. */
let prepared = '';

export function prepareAhead(): void {
  const next = state.currentIndex + 1;
  const names = state.currentQueue.slice(next, next + PREPARED);
  const list = names.join('|');
  if (names.length === 0 || list === prepared) return;
  prepared = list;
  if (names.some(isStreamName)) void requestQuietly('/api/flow/prepare', { json: { names } });
}

/** When each stream was last sent. */
const warmedAt = new Map<TrackName, number>();
const waiting: TrackName[] = [];
let sending: ReturnType<typeof setTimeout> | undefined;

export function warm(names: readonly TrackName[]): void {
  const now = Date.now();
  for (const name of names) {
    if (!isStreamName(name) || now - (warmedAt.get(name) ?? Number.NEGATIVE_INFINITY) < WARM_LASTS) continue;
    warmedAt.set(name, now);
    waiting.push(name);
  }
  sendSoon();
}

function sendSoon(): void {
  if (waiting.length === 0 || sending !== undefined) return;
  sending = setTimeout(() => {
    sending = undefined;
    void requestQuietly('/api/flow/warm', { json: { names: waiting.splice(0, WARM_AT_ONCE) } });
    sendSoon();
  }, WARM_DELAY);
}

/** The track whose row an element lies in: the row names it, or its place in the list does. */
function trackAt(element: Element): TrackName | undefined {
  const row = element.closest<HTMLElement>('[data-name], #libraryRows .row, #playlistTracks .row');
  if (!row) return undefined;
  const { name, click } = row.dataset;
  const list = row.closest('#libraryRows') ? state.libraryTracks : state.playlistViewTracks;
  return name ?? list[Number(click?.split(' ')[1])];
}

function warmUnderPointer(): void {
  let last: TrackName | undefined;
  let resting: ReturnType<typeof setTimeout> | undefined;
  document.addEventListener(
    'pointerover',
    ({ target }) => {
      const name = target instanceof Element ? trackAt(target) : undefined;
      if (!name || name === last) return;
      last = name;
      clearTimeout(resting);
      resting = setTimeout(() => warm([name]), HOVER_DELAY);
    },
    { passive: true },
  );
}

export function startPreparing(): void {
  startPoll(prepareAhead, { every: PREPARE_EVERY });
  for (const type of ['play', 'loadedmetadata']) {
    state.audioEl.addEventListener(type, () => setTimeout(prepareAhead, PREPARE_DELAY));
  }
  warmUnderPointer();
}
