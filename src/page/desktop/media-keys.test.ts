// @vitest-environment happy-dom
import { beforeEach, expect, it } from 'vitest';
import type { MediaKeyAction } from '../../shared/records';
import { API, page, provide, state } from '../core/page';
import { startMediaKeys } from './media-keys';

let press: (action: MediaKeyAction) => void = () => {};
const done: string[] = [];
let playing = false;

beforeEach(() => {
  done.length = 0;
  Object.assign(window, { DesktopBridge: { onMediaKey: (callback: typeof press) => (press = callback) } });
  provide(API, {
    playerState: async () => ({
      ...{ ok: true, playing, current: 'A', position_ms: 0, duration_ms: 0, finished: false, art: '' },
    }),
    async pause() {
      done.push('pause');
      return { ok: true };
    },
  });
  provide(page, {
    renderNowPlaying: async () => {},
    toggleRadioPlayPause: () => done.push('radio'),
    stopListenAlong: () => done.push('along'),
    leaveJam: async () => void done.push('jam'),
  });
  startMediaKeys();
});

const radio = (paused: boolean) => ({ radioModeActive: true, radioAudioEl: { paused } });
it.each<[name: string, string[], boolean, object]>([
  ['a song', ['pause'], true, {}],
  ['nothing', [], false, {}],
  ['the radio', ['radio'], false, radio(false)],
  ['a paused radio', [], false, radio(true)],
  ['a jam', ['jam'], false, { jamState: { inJam: true } }],
  ["a friend's music", ['along'], false, { listenAlongState: { active: true } }],
])('"stop" silences %s', async (_name, expected, isPlaying, situation) => {
  playing = isPlaying;
  Object.assign(
    state,
    { radioModeActive: false, jamState: undefined, listenAlongState: undefined },
    situation,
  );
  state.lastKnownPlaying = true;
  press('stop');
  await new Promise((resolve) => setTimeout(resolve));
  expect(done).toEqual(expected);
});
