// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { answerWith } from '../../../../test/page';

const posted = vi.hoisted(() => {
  const messages: object[] = [];
  window.webkit = { messageHandlers: { kavoron: { postMessage: (message) => messages.push(message) } } };
  return messages;
});

import '../../modules';
import { page, provide, state } from '../../core/page';
import { startHost } from '../../server/api';
import { html, render } from '../../ui/markup/markup';
import { startPlayerBars } from '../bars/player-bars';
import { startNowPlaying } from '../now-playing/now-playing';
import { startQueuePanel } from '../queue/queue-panel';
import { playList } from '../queue/shuffle-and-repeat';
import { startPlayback } from './playback';
import { stopNowPlayingLoop } from './transport';

it("plays on the phone's player, follows it, and goes on when it reports an end", async () => {
  render(
    document.body,
    html`<div id="nowplaying"></div><div id="dtbPlayer"></div><div id="pageModalBackdrop"></div><aside id="queuePanel"></aside>`,
  );
  provide(page, { request: answerWith() });
  for (const start of [startHost, startPlayback, startNowPlaying, startQueuePanel, startPlayerBars]) start();

  await playList(['A.mp3', 'B.mp3', 'C.mp3'], 0);
  stopNowPlayingLoop();
  page.receiveNativePlayback(5000, 60_000, true, false, 'B.mp3');
  await vi.waitFor(() => expect(document.getElementById('dtbTitle')?.textContent).toBe('B'));
  page.receiveNativePlayback(60_000, 60_000, false, true, 'B.mp3');
  await vi.waitFor(() => expect(posted.at(-1)).toEqual({ type: 'next' }));

  expect(posted[0]).toEqual({
    type: 'setQueue',
    names: ['A.mp3', 'B.mp3', 'C.mp3'],
    startIndex: 0,
    token: '',
  });
  expect([state.audioEl.src, state.currentIndex]).toEqual(['', 1]);
  stopNowPlayingLoop();
});
