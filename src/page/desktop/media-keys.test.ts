// @vitest-environment happy-dom
import { beforeEach, expect, it } from 'vitest';
import type { MediaKeyAction } from '../../shared/records';
import '../modules';
import { API, page, provide, state } from '../core/page';
import { endSources, type PlaybackSource, type SourceKind, startSource } from '../player/playback/sources';
import { startMediaKeys } from './media-keys';

let press: (action: MediaKeyAction) => void = () => {};
const done: string[] = [];
let playing = false;

beforeEach(() => {
  done.length = 0;
  Object.assign(window, { DesktopBridge: { onMediaKey: (callback: typeof press) => (press = callback) } });
  provide(API, {
    playerState: async () => ({
      ok: true,
      playing,
      current: 'A',
      position_ms: 0,
      duration_ms: 0,
      finished: false,
      art: '',
    }),
    async pause() {
      done.push('pause');
      return { ok: true };
    },
  });
  provide(page, { renderNowPlaying: async () => {}, playNextInQueue: async () => void done.push('next') });
  state.currentAuthUser = { id: 1, name: 'Lena', email: 'lena@example.org' };
  startMediaKeys();
});

const source = (kind: SourceKind, pause?: () => void): PlaybackSource => ({
  kind,
  end: () => void done.push(`end ${kind}`),
  ...(pause && { pause }),
});
it.each<[name: string, string[], boolean, PlaybackSource?]>([
  ['a song', ['pause'], true],
  ['nothing', [], false],
  ['the radio', ['pause radio'], false, source('radio', () => done.push('pause radio'))],
  ['a jam', ['end jam'], false, source('jam')],
])('"stop" silences %s', async (_name, expected, isPlaying, other) => {
  playing = isPlaying;
  if (other) startSource(other);
  press('stop');
  await new Promise((resolve) => setTimeout(resolve));
  expect(done).toEqual(expected);
  endSources();
});

it('plays for nobody', () => {
  press('next');
  state.currentAuthUser = null;
  press('next');
  expect(done).toEqual(['next']);
});
