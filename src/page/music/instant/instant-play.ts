/** Plays any song or list at once, as streams. */
import type { TrackName } from '../../../shared/records';
import { streamName, stripExt } from '../../../shared/track-name';
import { API, page, state } from '../../core/page';
import { t, tf } from '../../core/text';
import { createTurns } from '../../core/turns';
import type { InstantPlay, InstantPlayEntry } from '../../facades/music';
import { playAlone, showNowPlayingUi } from '../../player/playback/transport';
import { changeQueue, setQueueState } from '../../player/queue/change-queue';
import { fillRadio, forgetRadio } from './autoplay';
import { autoplaySettings } from './autoplay-settings';

const SONGS_AFTER_ONE = 8;
const SONGS_AFTER_LIST = 10;

const turn = createTurns();

/** `similar` says how many songs the radio adds behind the list. */
async function start(names: readonly TrackName[], index: number, similar: number): Promise<void> {
  const isNewest = turn();
  await playAlone();
  const name = names[index] ?? '';
  setQueueState(names, index);
  forgetRadio(name);
  await API.setQueue(names, index);
  // Before it sounded, the user may have gone on to something else.
  if (!isNewest() || state.currentQueue[state.currentIndex] !== name) return;
  showNowPlayingUi();
  forgetRadio();
  if (similar > 0 && autoplaySettings.autoplay) void fillRadio(name, similar);
}

async function queueNext(name: TrackName): Promise<void> {
  await playAlone();
  await changeQueue(state.currentQueue.toSpliced(state.currentIndex + 1, 0, name));
  page.showToast(tf('Als Nächstes: {0}', stripExt(name)));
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
  const follows = next && state.currentQueue.length > 0;
  return orTellFailure(follows ? queueNext(name) : start([name], 0, SONGS_AFTER_ONE));
};

const nameOf = ({ name, artist, title = '', vid }: InstantPlayEntry) =>
  name || streamName(artist, title, vid);

export const playList: InstantPlay['playList'] = async (entries, wanted = 0, options = {}) => {
  if (entries.length === 0) return;
  const { radio = true, radioN = SONGS_AFTER_LIST } = options;
  const last = entries.length - 1;
  const index = Math.max(0, Math.min(wanted, last));
  // A longer list gets its similar songs when it nears its end.
  await orTellFailure(start(entries.map(nameOf), index, radio && index === last ? radioN : 0));
};
