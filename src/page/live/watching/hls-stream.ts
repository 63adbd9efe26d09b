/** Plays an HLS stream in a video element, and takes it up again when the connection breaks off. */
import type Hls from 'hls.js';
import type { HlsConfig } from 'hls.js';
import { loadHls } from '../on-air/hls-library';

const RETRY_AFTER = 1500;
const MOST_RETRIES = 20;
/** In milliseconds: a picture that can't be decoded so soon again never will be. */
const MEDIA_REST = 5000;

export interface Stream {
  /** The moment at which the picture was sent, in Unix milliseconds, where the stream says so. */
  shownAt(): number | undefined;
  stopLoading(): void;
  /** Once it was lost: goes on from where it was. */
  retry(): void;
  /** Whether that address has had nothing new of late: beginning anew would only repeat the last seconds. */
  isSpent(address: string): boolean;
  /** Begins anew with what is sent now, perhaps under another address. */
  restart(address: string): void;
}

interface StreamWishes {
  address: string;
  settings: Partial<HlsConfig>;
  closed: AbortSignal;
  /** The stream stays away. */
  onLost(): void;
}

/** Such browsers have no use for the library, nor can it work there. */
export const playsHlsItself = (video: HTMLVideoElement): boolean =>
  !('MediaSource' in window || 'ManagedMediaSource' in window) &&
  video.canPlayType('application/vnd.apple.mpegurl') !== '';

/** Where the browser wants a press first, the player has asked for it already. */
const resume = (video: HTMLVideoElement) => video.play().catch(() => {});

function playDirectly(video: HTMLVideoElement, { address, closed, onLost }: StreamWishes): Stream {
  video.src = address;
  video.addEventListener('error', onLost, { signal: closed });
  return {
    shownAt() {
      const start = (video as { getStartDate?(): Date }).getStartDate?.().getTime();
      return start && video.currentTime ? start + video.currentTime * 1000 : undefined;
    },
    stopLoading() {},
    retry() {
      const { currentTime } = video;
      video.load();
      video.currentTime = currentTime;
      void resume(video);
    },
    isSpent: () => false,
    restart(current) {
      video.src = current;
      void resume(video);
    },
  };
}

function playWith(library: typeof Hls, video: HTMLVideoElement, wishes: StreamWishes): Stream {
  const { settings, closed, onLost } = wishes;
  let { address } = wishes;
  /** While a sender is cut off, the library would go back from the end to this position, again and again. */
  class ForwardOnly extends library {
    override get liveSyncPosition(): number | null {
      const position = super.liveSyncPosition;
      return position !== null && position < video.currentTime ? null : position;
    }
  }
  const hls = new ForwardOnly({ enableWorker: true, ...settings });
  let retries = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let recoveredAt = Number.NEGATIVE_INFINITY;

  function recover(): void {
    recoveredAt = performance.now();
    hls.recoverMediaError();
  }
  function reload(): void {
    // What has never been read can't be gone on with.
    if (hls.levels.length === 0) hls.loadSource(address);
    else hls.startLoad();
  }

  hls.on(library.Events.FRAG_LOADED, () => {
    retries = 0;
  });
  hls.on(library.Events.ERROR, (_, { fatal, type }) => {
    if (!fatal) return;
    if (type === library.ErrorTypes.NETWORK_ERROR && retries < MOST_RETRIES) {
      retries++;
      clearTimeout(timer);
      timer = setTimeout(reload, RETRY_AFTER);
    } else if (type === library.ErrorTypes.MEDIA_ERROR && performance.now() - recoveredAt > MEDIA_REST) {
      const isPlaying = !video.paused;
      recover();
      if (isPlaying) void resume(video);
    } else onLost();
  });
  closed.addEventListener('abort', () => {
    clearTimeout(timer);
    hls.destroy();
  });
  hls.loadSource(address);
  hls.attachMedia(video);
  return {
    shownAt: () => hls.playingDate?.getTime(),
    stopLoading() {
      clearTimeout(timer);
      retries = MOST_RETRIES;
      hls.stopLoad();
    },
    retry() {
      retries = 0;
      if (video.error) recover();
      reload();
      void resume(video);
    },
    isSpent: (current) => current === address && (hls.latestLevelDetails?.misses ?? 0) > 0,
    restart(current) {
      clearTimeout(timer);
      retries = 0;
      address = current;
      hls.loadSource(address);
      void resume(video);
    },
  };
}

/** Undefined when the player has closed meanwhile. */
export async function playStream(video: HTMLVideoElement, wishes: StreamWishes): Promise<Stream | undefined> {
  const library = playsHlsItself(video) ? undefined : await loadHls();
  if (wishes.closed.aborted) return undefined;
  return library ? playWith(library, video, wishes) : playDirectly(video, wishes);
}
