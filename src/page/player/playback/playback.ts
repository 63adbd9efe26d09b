/** Plays the queue on the page's own audio element, or hands it to the iOS app's player. */
import { clamp } from '../../../shared/clamp';
import type { TrackName } from '../../../shared/records';
import { coverAddress, friendsCover, trackAddress } from '../../core/addresses';
import { isAndroid, isIOS } from '../../core/host';
import { API, provide, state } from '../../core/page';
import type { Reply } from '../../core/request';
import { authToken } from '../../core/session';
import { readText, writeText } from '../../core/storage';
import { type IosMessage, iosPost } from '../../server/ios-app';
import type { PlayerStateRecord } from '../../server/player-operations';
import { answer } from '../../server/replies';
import { ensureAudioGraph } from '../sound/audio-chain';
import { startQuietLine } from './quiet-line';
import { isLoading, loadAgain, startRecovery } from './recovery';
import { ownElementStarted } from './sources';

const VOLUME_KEY = 'kavoron_volume';
const PREFETCH_DELAY = 4000;

const done = () => answer({});

function onPhone(message: IosMessage): Promise<Reply> {
  iosPost(message);
  return done();
}

function setQueueState(names: readonly TrackName[], index: number): void {
  state.currentQueue = [...names];
  state.currentIndex = index;
}

let prefetching: ReturnType<typeof setTimeout> | undefined;

/**
 * Has the next two tracks cached, a little later, so that the track that starts has the line to itself; whoever only
 * skips past a track doesn't need what follows it.
 */
function prefetchNext(): void {
  clearTimeout(prefetching);
  const { currentQueue: queue, currentIndex: index, currentTrackName } = state;
  const following = [1, 2].map((step) => queue[(index + step) % queue.length]);
  const names = new Set(following.filter((name) => name !== undefined && name !== currentTrackName));
  if (names.size === 0) return;
  const userId = state.currentAuthUser?.id ?? 0;
  prefetching = setTimeout(
    () => window.DesktopBridge?.prefetchTracks(userId, [...names] as TrackName[], authToken()),
    PREFETCH_DELAY,
  );
}

const wasInterrupted = (failure: unknown) =>
  failure instanceof Error && (failure.name === 'AbortError' || /interrupted/i.test(failure.message));

/** Also for a file that doesn't come: the recovery finds out which it is, and says it. */
const isUnplayable = (failure: unknown) => failure instanceof Error && failure.name === 'NotSupportedError';

/** Songs that don't sound yet; one that another has replaced only leaves a moment after it. */
let loading = 0;

/** As `play`, for a song that has to load first: until it sounds, the desktop program fetches nothing for later. */
async function start(audio: HTMLMediaElement): Promise<void> {
  const bridge = window.DesktopBridge?.mediaCache ? window.DesktopBridge : undefined;
  loading++;
  bridge?.songLoads(true);
  try {
    await play(audio);
  } finally {
    loading--;
    bridge?.songLoads(loading > 0);
  }
}

/** Completes when it sounds, or when something has come between. */
async function play(audio: HTMLMediaElement): Promise<void> {
  try {
    await audio.play();
  } catch (failure) {
    if (!wasInterrupted(failure) && !isUnplayable(failure)) throw failure;
  }
}

function step(by: 1 | -1): Promise<Reply> {
  const { currentQueue: queue, currentIndex: index } = state;
  if (queue.length === 0) return Promise.resolve({ ok: false });
  return API.setQueue(queue, (index + by + queue.length) % queue.length);
}

function playerState(): PlayerStateRecord {
  const { audioEl, currentTrackName: name } = state;
  const own = isIOS
    ? {
        playing: state.iosPlaying,
        position_ms: state.iosPositionMs,
        duration_ms: state.iosDurationMs,
        finished: state.iosEnded,
      }
    : {
        playing: !audioEl.paused && !audioEl.ended,
        loading: !audioEl.paused && !audioEl.ended && isLoading(audioEl),
        position_ms: Math.floor(audioEl.currentTime * 1000),
        duration_ms: Math.floor((audioEl.duration || 0) * 1000),
        finished: audioEl.ended,
      };
  return {
    ok: true,
    current: name ?? '',
    art: name ? (friendsCover(name) ?? coverAddress(name)) : '',
    ...own,
  };
}

/** Sets the own element's volume, from 0 to 1, for the next start too. */
export function setOwnVolume(volume: number): void {
  state.audioEl.volume = volume;
  writeText(VOLUME_KEY, String(volume));
}

export function startPlayback(): void {
  const { audioEl } = state;
  const volume = Number.parseFloat(readText(VOLUME_KEY) ?? '1');
  audioEl.volume = Number.isNaN(volume) ? 1 : clamp(volume);
  if (isAndroid) return;
  startRecovery();
  startQuietLine();
  audioEl.addEventListener('play', () => {
    // Something else may have silenced it before the event came.
    if (!audioEl.paused) ownElementStarted();
  });

  provide(API, {
    async setQueue(names, index) {
      setQueueState(names, index);
      const name = names[index] ?? null;
      const former = state.currentTrackName;
      state.currentTrackName = name;
      if (isIOS) {
        state.iosEnded = false;
        return onPhone({ type: 'setQueue', names, startIndex: index, token: authToken() });
      }
      if (!name) return { ok: false };
      audioEl.src = trackAddress(name);
      // A song that broke off leaves its position to whatever loads next.
      audioEl.currentTime = 0;
      ensureAudioGraph();
      const playing = start(audioEl);
      // Behind the song's own request, which everything else would delay.
      if (window.DesktopBridge?.mediaCache) {
        if (former && former !== name) {
          window.DesktopBridge.leaveTrack(state.currentAuthUser?.id ?? 0, former);
        }
        prefetchNext();
      }
      await playing;
      return done();
    },
    async updateQueue(names, index) {
      setQueueState(names, index);
      if (window.DesktopBridge?.mediaCache) prefetchNext();
      return isIOS ? onPhone({ type: 'updateQueue', names, startIndex: index }) : done();
    },
    next: () => (isIOS ? onPhone({ type: 'next' }) : step(1)),
    prev: () => (isIOS ? onPhone({ type: 'prev' }) : step(-1)),
    async pause() {
      if (isIOS) return onPhone({ type: 'pause' });
      audioEl.pause();
      return done();
    },
    async resume() {
      if (isIOS) return onPhone({ type: 'resume' });
      ensureAudioGraph();
      if (audioEl.error) loadAgain(audioEl);
      await play(audioEl);
      return done();
    },
    async stop() {
      state.currentTrackName = null;
      if (isIOS) return onPhone({ type: 'stop' });
      audioEl.pause();
      audioEl.currentTime = 0;
      return done();
    },
    async seek(ms) {
      if (isIOS) return onPhone({ type: 'seek', ms });
      audioEl.currentTime = ms / 1000;
      return done();
    },
    async setRepeatMode(mode) {
      state.repeatMode = mode;
      return isIOS ? onPhone({ type: 'setRepeatMode', mode }) : done();
    },
    async setVolume(level) {
      setOwnVolume(clamp(level / 100));
      return done();
    },
    getVolume: () => answer({ level: Math.round(audioEl.volume * 100) }),
    playerState: async () => playerState(),
  });
}
