/** The picture and sound of a broadcast that somebody watches: they begin when the DJ sends, and say what they wait for. */
import { t } from '../../core/text';
import { absoluteAddress } from '../on-air/on-air-request';
import { playStream, type Stream } from './hls-stream';
import { failed, type PlayerFrame, pressToPlay, startVideo, waitingFor } from './player-frame';

/** So many looks in a row find a picture that stands still; then the DJ has perhaps begun another broadcast. */
const PATIENCE = 4;
const CONNECTING = 'Verbinde mit dem Live-Stream …';

const LIVE_SETTINGS = {
  liveSyncDurationCount: 3,
  liveMaxLatencyDurationCount: 8,
  maxLiveSyncPlaybackRate: 1.15,
  backBufferLength: 20,
};

export interface WatchedPicture {
  /** Hears again and again where the broadcast is, and whether there is something to see yet. */
  follow(hls: string | undefined, isReady?: boolean): void;
  /** Whether there is a picture for what the DJ shows. */
  isThere(): boolean;
  /** The moment at which it was sent, in Unix milliseconds, where the stream says so. */
  shownAt(): number | undefined;
  retry(): void;
  /** The broadcast is over; what has come is still seen. */
  end(): void;
}

export function openPicture(frame: PlayerFrame): WatchedPicture {
  const { video, closed } = frame;
  let address = absoluteAddress(undefined);
  let stream: Stream | undefined;
  let isAttached = false;
  let hasEnded = false;
  let still = { at: 0, looks: 0 };

  async function attach(): Promise<void> {
    isAttached = true;
    stream = await playStream(video, {
      address,
      settings: LIVE_SETTINGS,
      closed,
      onLost: () => hasEnded || frame.say(failed(t('Server nicht erreichbar'))),
    });
    if (hasEnded) stream?.stopLoading();
    else if (stream) await startVideo(frame);
  }

  /** The library waits for the end of a broadcast that has become another one, however long that takes. */
  function keepMoving(): void {
    const { currentTime: at, paused } = video;
    const isStuck = !paused && at === still.at && !stream?.isSpent(address);
    still = { at, looks: isStuck ? still.looks + 1 : 0 };
    if (still.looks < PATIENCE) return;
    still.looks = 0;
    stream?.restart(address);
  }

  frame.say(waitingFor(CONNECTING));
  video.addEventListener('playing', () => hasEnded || frame.say());
  video.addEventListener('waiting', () => {
    if (isAttached && !hasEnded) frame.say(waitingFor('Puffert …'));
  });
  // The window outside the program has a button for it.
  video.addEventListener('pause', () => hasEnded || closed.aborted || frame.say(pressToPlay()));

  return {
    follow(hls, isReady) {
      address = absoluteAddress(hls);
      if (isAttached) keepMoving();
      else if (!isReady) frame.say(waitingFor('Der DJ startet gerade …'));
      else if (hls) void attach();
    },
    isThere: () => isAttached && video.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA,
    shownAt: () => stream?.shownAt(),
    retry() {
      frame.say(waitingFor(CONNECTING));
      stream?.restart(address);
    },
    end() {
      hasEnded = true;
      stream?.stopLoading();
    },
  };
}
