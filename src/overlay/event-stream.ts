/** What the program tells the overlay, and what the stream studio tells its preview. */
import type { OverlayAudioFrame, OverlayEvent, PublicNowPlaying } from '../shared/stream-overlay';
import { isDemoDue, startNextDemo } from './demo-song';
import { applyCfg } from './design-applying';
import { hear } from './music-levels';
import { options, overlay } from './overlay-state';
import { takeRequests } from './request-boxes';
import { onNp, popUp, refillCard } from './song-change';

/** In milliseconds, when the stream can't even be opened; one that breaks off comes back by itself. */
const RETRY = 2000;

/** Shows in the stream studio how a change of songs looks. */
function testChange(): void {
  if (overlay.isDemo) startNextDemo();
  else if (overlay.real) onNp(overlay.real, true);
}

const listeners: Readonly<Record<string, (data: unknown) => void>> = {
  cfg(data) {
    applyCfg(data);
    refillCard();
    // Who designs a pop-up wants to see it.
    if (options.preview) popUp();
  },
  np(data) {
    overlay.real = data as PublicNowPlaying;
    if (!isDemoDue()) onNp(overlay.real);
  },
  a: (data) => hear(data as OverlayAudioFrame),
  ev(data) {
    const event = data as OverlayEvent | { t: 'test-change' };
    if (event.t === 'test-change') testChange();
    else if (event.t === 'sr') takeRequests(event);
  },
};

export function connect(): void {
  let stream: EventSource;
  try {
    stream = new EventSource('/api/events');
  } catch {
    setTimeout(connect, RETRY);
    return;
  }
  for (const [type, listen] of Object.entries(listeners)) {
    stream.addEventListener(type, ({ data }) => {
      try {
        listen(JSON.parse(data));
      } catch (failure) {
        console.warn('[Overlay]', failure);
      }
    });
  }
}

export function hearStreamStudio(): void {
  addEventListener('message', ({ data }: MessageEvent<unknown>) => {
    const message = (data ?? {}) as { t?: unknown; cfg?: unknown };
    if (message.t === 'test-change') testChange();
    else if (message.t === 'cfg') applyCfg(message.cfg);
  });
}
