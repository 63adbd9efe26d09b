// @vitest-environment happy-dom
import { afterEach, beforeAll, expect, it, vi } from 'vitest';
import { answerWith } from '../../../../test/page';
import { page, provide, state } from '../../core/page';
import { isRunning, startOwnQueue } from '../../player/playback/sources';
import { setBroadcasting, setObsBroadcasting } from '../on-air/own-broadcast';
import { closeRecording, playRecording } from './recording-player';

const video = () => document.querySelector('.oa-player video') as HTMLVideoElement;
const found = () => ({ silent: video().muted, paused: video().paused, ownMusicRests: isRunning('onAir') });

/** As the video's own button does. */
function mute(on: boolean): void {
  video().muted = on;
  video().dispatchEvent(new Event('volumechange'));
}

async function open(): Promise<void> {
  playRecording(7);
  await vi.waitFor(() => expect(video().paused).toBe(false));
}

beforeAll(() => {
  provide(state, { audioEl: new Audio() });
  const vod = { id: 7, title: 'Abendset', hls: 'https://example.org/7.m3u8' };
  provide(page, { request: answerWith(() => ({ ok: true, vod })) });
});
afterEach(() => {
  closeRecording();
  setBroadcasting(false);
  setObsBroadcasting(false);
});

it.each([setBroadcasting, setObsBroadcasting])(
  'leaves the air to the music of a user who is live, who may listen in',
  async (goLive) => {
    goLive(true);
    await open();
    // The next song begins.
    startOwnQueue();
    expect(found()).toEqual({ silent: true, paused: false, ownMusicRests: false });
    mute(false);
    video().pause();
    await video().play();
    startOwnQueue();
    expect(found()).toEqual({ silent: false, paused: false, ownMusicRests: false });
    mute(true);
    goLive(false);
    mute(false);
    expect(found()).toEqual({ silent: false, paused: false, ownMusicRests: true });
  },
);

it('comes back without a sound when the user has gone live meanwhile', async () => {
  await open();
  expect(found()).toEqual({ silent: false, paused: false, ownMusicRests: true });
  startOwnQueue();
  setBroadcasting(true);
  expect(found()).toEqual({ silent: false, paused: true, ownMusicRests: false });
  await video().play();
  expect(found()).toEqual({ silent: true, paused: false, ownMusicRests: false });
});
