// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { answerWith } from '../../../../test/page';
import type { MiniControlCommand } from '../../../shared/records';
import '../../modules';
import { API, page, provide, state } from '../../core/page';
import { endSources, startSource } from '../playback/sources';
import { handleMiniControl } from './mini-commands';

const play = vi.fn();
beforeEach(() => {
  Object.assign(state, { currentQueue: [...'ABCDE'], currentIndex: 1 });
  provide(API, {
    playerState: async () => ({
      ok: true,
      playing: false,
      current: 'B',
      position_ms: 0,
      duration_ms: 90_500,
      finished: false,
      art: '',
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

it('acts on what the main window plays, be it the queue or something else', async () => {
  const toggle = vi.fn();
  const seek = vi.fn();
  const now = () => ({ current: 'Lied', art: '', playing: true, position_ms: 0, duration_ms: 60_000 });
  startSource({ kind: 'upload', end() {}, served: { now, toggle, seek } });
  await handleMiniControl({ type: 'playpause' });
  await handleMiniControl({ type: 'seekPct', pct: 0.5 });
  expect([toggle.mock.calls.length, seek.mock.calls, play.mock.calls.length]).toEqual([1, [[30_000]], 0]);
  endSources();
  await handleMiniControl({ type: 'playpause' });
  expect(play).toHaveBeenCalledOnce();
});
