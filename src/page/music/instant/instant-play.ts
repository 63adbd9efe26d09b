/** Plays any song or list at once, as streams. */
import type { TrackName } from '../../../shared/records';
import { streamName } from '../../../shared/track-name';
import { page, state } from '../../core/page';
import { t } from '../../core/text';
import { createTurns } from '../../core/turns';
import type { InstantPlay, InstantPlayEntry } from '../../facades/music';
import { isRunning } from '../../player/playback/sources';
import { enqueue, joinsQueue, playQueue } from '../../player/queue/change-queue';
import { tellQueued } from '../../player/queue/enqueue';
import { fillRadio, forgetRadio } from './autoplay';
import { autoplaySettings } from './autoplay-settings';

const SONGS_AFTER_ONE = 8;
const SONGS_AFTER_LIST = 10;

const turn = createTurns();

/** `similar` says how many songs the radio adds behind the list. */
async function start(names: readonly TrackName[], index: number, similar: number): Promise<void> {
  const isNewest = turn();
  const name = names[index] ?? '';
  forgetRadio(name);
  await playQueue(names, index);
  // Before it sounded, the user may have gone on to something else.
  if (!isNewest() || state.currentQueue[state.currentIndex] !== name) return;
  forgetRadio();
  if (similar > 0 && autoplaySettings.autoplay) void fillRadio(name, similar);
}

async function queueNext(name: TrackName): Promise<void> {
  await enqueue(name, 'next');
  tellQueued(name, 'next');
}

async function orTellFailure(work: Promise<void>): Promise<void> {
  try {
    await work;
  } catch (failure) {
    console.warn('[Kavoron]', failure);
    page.showToast(t('Abspielen fehlgeschlagen'));
  }
}

export const listen: InstantPlay['listen'] = (artist, title, { vid, next = false } = {}) => {
  const name = streamName(artist, title, vid);
  // A jam is left for the song, which then follows nothing.
  const follows = next && joinsQueue() && !isRunning('jam');
  return orTellFailure(follows ? queueNext(name) : start([name], 0, SONGS_AFTER_ONE));
};

const nameOf = ({ name, artist, title = '', vid }: InstantPlayEntry) =>
  name || streamName(artist, title, vid);

export const playSongs: InstantPlay['playList'] = async (entries, wanted = 0, options = {}) => {
  if (entries.length === 0) return;
  const { radio = true, radioN = SONGS_AFTER_LIST } = options;
  const last = entries.length - 1;
  const index = Math.max(0, Math.min(wanted, last));
  // A longer list gets its similar songs when it nears its end.
  await orTellFailure(start(entries.map(nameOf), index, radio && index === last ? radioN : 0));
};
