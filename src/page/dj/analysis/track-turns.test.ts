// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { provide, state } from '../../core/page';
import { tellPlayingChange } from '../../player/playback/what-plays';
import { inTurn, startTrackTurns } from './track-turns';

async function play(currentTrackName: string): Promise<void> {
  provide(state, { currentTrackName });
  tellPlayingChange();
  await Promise.resolve();
}

it('works anew on a song to which the user returns before the work on it has stopped', async () => {
  startTrackTurns();
  await play('a');
  const stops: (() => void)[] = [];
  const done = inTurn('a', async (signal) => {
    if (stops.length > 0) return 'done';
    await new Promise<void>((stop) => stops.push(stop));
    signal.throwIfAborted();
    return 'never left';
  });
  await play('b');
  await play('a');
  stops[0]?.();
  expect(await done).toBe('done');
});
