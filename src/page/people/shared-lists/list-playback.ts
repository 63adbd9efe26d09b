/** Plays a shared list from its first song to its last, in the order that it had at the beginning. */
import { page } from '../../core/page';
import { route } from '../../core/request';
import { t } from '../../core/text';
import { mediaAddress } from './list-requests';
import { leaveQuietly } from './party';
import type { SharedListTrack } from './shared-list-records';
import {
  currentRun,
  playSound,
  type Run,
  sound,
  startRun,
  stopAll,
  tellSharedPlaying,
} from './shared-player';

export function playList(listId: number, tracks: readonly SharedListTrack[], first?: SharedListTrack): void {
  const order = tracks.filter(({ playable }) => playable);
  if (order.length === 0) {
    page.showToast(t('Keine abspielbaren Songs'));
    return;
  }
  leaveQuietly();

  let index = Math.max(
    0,
    order.findIndex(({ id }) => id === first?.id),
  );
  const toggle = () => (sound().paused ? playSound() : sound().pause());
  const run: Run = {
    ...{ kind: 'list', listId, toggle, close: stopAll },
    track: () => order[index],
    rest: () => sound().pause(),
    ended: () => sound().removeEventListener('ended', next),
  };

  function play(): void {
    const track = order[index];
    if (!track) {
      stopAll();
      return;
    }
    sound().src = mediaAddress(route`/api/gp/${listId}/stream/${track.id}`);
    playSound();
    tellSharedPlaying();
  }
  function next(): void {
    index += 1;
    play();
  }

  startRun(run);
  sound().addEventListener('ended', next);
  play();
}

/** The song of a list that plays or pauses here, outside a party. */
export function playingIn(listId: number): number | undefined {
  const run = currentRun();
  return run?.kind === 'list' && run.listId === listId ? run.track()?.id : undefined;
}
