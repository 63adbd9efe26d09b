// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { answerWith } from '../../../../test/page';
import type { MiniControlCommand } from '../../../shared/records';
import { API, page, provide, state } from '../../core/page';
import { handleMiniControl } from './mini-commands';

const play = vi.fn();
beforeEach(() => {
  Object.assign(state, { currentQueue: [...'ABCDE'], currentIndex: 1, radioModeActive: false });
  provide(API, {
    playerState: async () => ({
      ...{ ok: true, playing: false, current: 'B', position_ms: 0, duration_ms: 90_500 },
      ...{ finished: false, art: '' },
    }),
    resume: async () => {
      play();
      return { ok: true };
    },
    async updateQueue(names, index) {
      Object.assign(state, { currentQueue: [...names], currentIndex: index });
      return { ok: true };
    },
  });
  provide(page, {
    renderQueuePanel() {},
    renderNowPlaying: async () => {},
    request: answerWith(),
  });
});

it.each<[MiniControlCommand, string]>([
  [{ type: 'removeFromQueue', index: 3 }, 'ABCE'],
  [{ type: 'moveToNext', index: 4 }, 'ABECD'],
  [{ type: 'moveToNext', index: 2 }, 'ABCDE'],
  [{ type: 'removeFromQueue', index: 1 }, 'ABCDE'],
  [{ type: 'moveToNext', index: 0 }, 'ABCDE'],
  [{ type: 'removeFromQueue', index: 5 }, 'ABCDE'],
])('%j leaves the queue %s', async (command, expected) => {
  await handleMiniControl(command);
  expect([state.currentQueue.join(''), state.currentIndex]).toEqual([expected, 1]);
});

it('leaves the own music silent while the radio plays', async () => {
  const toggleRadioPlayPause = vi.fn();
  provide(page, { toggleRadioPlayPause });
  state.radioModeActive = true;
  await handleMiniControl({ type: 'playpause' });
  expect([toggleRadioPlayPause.mock.calls.length, play.mock.calls.length]).toEqual([1, 0]);
  state.radioModeActive = false;
  await handleMiniControl({ type: 'playpause' });
  expect(play).toHaveBeenCalledOnce();
});
