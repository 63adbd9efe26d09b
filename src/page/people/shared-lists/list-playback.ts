/** Plays a shared list from its first song to its last, in the order that it had at the beginning. */
import { page } from '../../core/page';
import { route } from '../../core/request';
import { t, tf } from '../../core/text';
import { mediaAddress } from './list-requests';
import { leaveQuietly } from './party';
import type { SharedListTrack } from './shared-list-records';
import { currentRun, playHere, type Run, sharedAudioEl, startRun, stopAll } from './shared-player';
import { titleOf } from './song-names';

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
  const toggle = () => (sharedAudioEl.paused ? playHere() : sharedAudioEl.pause());
  const run: Run = {
    kind: 'list',
    listId,
    toggle,
    close: stopAll,
    track: () => order[index],
    rest: () => sharedAudioEl.pause(),
    ended() {
      sharedAudioEl.removeEventListener('ended', next);
      sharedAudioEl.removeEventListener('error', fail);
    },
  };

  function play(): void {
    const track = order[index];
    if (!track) {
      stopAll();
      return;
    }
    sharedAudioEl.src = mediaAddress(route`/api/gp/${listId}/stream/${track.id}`);
    // A song that broke off leaves its position to whatever loads next.
    sharedAudioEl.currentTime = 0;
    playHere();
  }
  function next(): void {
    index += 1;
    play();
  }

  /** A press on play asks for the song again. */
  function fail(): void {
    sharedAudioEl.pause();
    page.showToast(tf('„{0}“ lässt sich nicht abspielen', titleOf(order[index] ?? {})));
  }

  startRun(run);
  sharedAudioEl.addEventListener('ended', next);
  sharedAudioEl.addEventListener('error', fail);
  play();
}

/** The song of a list that plays or pauses here, outside a party. */
export function playingIn(listId: number): number | undefined {
  const run = currentRun();
  return run?.kind === 'list' && run.listId === listId ? run.track()?.id : undefined;
}
