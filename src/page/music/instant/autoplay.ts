/** The autoplay radio: similar songs follow when the queue runs out, or at once when the user asks for them. */

import type { TrackName } from '../../../shared/records';
import { page, state } from '../../core/page';
import { startPoll } from '../../core/poll';
import { requestQuietly } from '../../core/request';
import { t, tf } from '../../core/text';
import { isSoundalikeQueue } from '../../player/karaoke/sound-alike';
import { goOnIfCutOff, LONGEST_GAP } from '../../player/playback/recovery';
import { servedSource } from '../../player/playback/sources';
import { sameChoice } from '../../player/playback/transport';
import { playsElsewhere } from '../../player/playback/what-plays';
import { changeQueue, hasOwnQueue, replaceUpcoming } from '../../player/queue/change-queue';
import { withList } from '../../server/replies';
import { autoplaySettings } from './autoplay-settings';

const CHECK_EVERY = 2000;
/** With this many songs to come, the queue needs no more. */
const ENOUGH = 5;
const SONGS_ON_REQUEST = 15;
/** Milliseconds until the server is asked again after it has failed. */
const RETRY_DELAY = 10_000;
/** How much of the queue the server is told, so that it answers other songs. */
const MOST_EXCLUDED = 200;

/** The server looks for the songs elsewhere. While one request runs there is no other, so none waits forever. */
export const timeLimit = 30_000;

/** The track for which the queue was last filled; it isn't tried again for the same one. */
let filledFor: TrackName | null = null;
/** The request that is under way; a second one is refused. */
let running: Promise<void> | undefined;
/** When the last request failed, in Unix milliseconds. */
let failedAt = 0;

/** When the last song was over, in Unix milliseconds. */
let endedAt = 0;
/** Whatever came behind it would begin, for somebody who has long gone. */
const isLongOver = () => !playsElsewhere() && state.audioEl.ended && Date.now() - endedAt > LONGEST_GAP;

/** When something new starts: no songs follow `resting` until it sounds, so that it has the line to itself. */
export function forgetRadio(resting: TrackName | null = null): void {
  filledFor = resting;
  running = undefined;
}

export async function fillRadio(seed: TrackName, count = 10, replace = false): Promise<void> {
  if (running) return;
  const request = fill(seed, count, replace);
  running = request;
  await request.finally(() => {
    if (running === request) running = undefined;
  });
}

async function fill(seed: TrackName, count: number, replace: boolean): Promise<void> {
  const isSame = sameChoice();
  const json = {
    seed,
    n: count,
    mix: autoplaySettings.mix,
    exclude: state.currentQueue.slice(-MOST_EXCLUDED),
  };
  const { ok, tracks } = await withList(
    requestQuietly<{ tracks: { name: TrackName }[] }>('/api/play/radio', { json, timeLimit }),
    'tracks',
    { name: 'string' },
  );
  // Songs that fit the former music don't follow the new one, nor a friend's.
  if (!isSame() || !hasOwnQueue()) return;
  if (!ok) {
    failedAt = Date.now();
    filledFor = null;
  }
  if (!replace && isLongOver()) {
    filledFor = null;
    return;
  }
  const names = tracks.map(({ name }) => name);
  if (ok && names.length > 0) await addToQueue(names, replace);
  else if (replace) page.showToast(t('Keine ähnlichen Songs gefunden'));
}

async function addToQueue(names: readonly TrackName[], replace: boolean): Promise<void> {
  const { currentQueue } = state;
  const added = [...new Set(names)].filter((name) => name && !currentQueue.includes(name));
  if (!replace) {
    await changeQueue([...currentQueue, ...added]);
    await goOnIfCutOff();
    return;
  }
  await replaceUpcoming(added);
  page.showToast(tf('Radio: {0} ähnliche Songs', added.length));
}

export async function radioNow(): Promise<void> {
  const { currentTrackName: current } = state;
  if (!current) {
    page.showToast(t('Es läuft gerade nichts'));
    return;
  }
  filledFor = current;
  // The user's own wish isn't refused.
  await running;
  await fillRadio(current, SONGS_ON_REQUEST, true);
}

/** Whether the user's own queue plays here, and would end: another device sees to its own. */
const mayGoOn = () =>
  state.repeatMode === 'off' && !servedSource() && !isSoundalikeQueue() && !playsElsewhere();

function checkQueue(): void {
  const { currentTrackName: current, currentQueue, currentIndex } = state;
  if (!autoplaySettings.autoplay || !current || current === filledFor || !mayGoOn()) return;
  if (currentQueue.length - 1 - currentIndex >= ENOUGH) return;
  if (running || Date.now() - failedAt < RETRY_DELAY || isLongOver()) return;
  filledFor = current;
  void fillRadio(current);
}

export function startAutoplay(): void {
  state.audioEl.addEventListener('ended', () => {
    endedAt = Date.now();
  });
  startPoll(checkQueue, { every: CHECK_EVERY });
}
