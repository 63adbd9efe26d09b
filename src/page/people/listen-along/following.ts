/** Hears on the player's own element what somebody else plays, in step with them. */
import type { TrackName } from '../../../shared/records';
import { haptic } from '../../core/haptic';
import { page, provide, state } from '../../core/page';
import { type Poll, startPoll } from '../../core/poll';
import { API_BASE, isNoNews, requestQuietly, route } from '../../core/request';
import { authToken, onSignInChange } from '../../core/session';
import { tf } from '../../core/text';
import { forgetPause } from '../../dj/transitions/soft-pause';
import { isLoading, loadAgain } from '../../player/playback/recovery';
import { isRunning, type PlaybackSource, sourceEnded, startSource } from '../../player/playback/sources';
import { showNowPlayingUi } from '../../player/playback/transport';
import { ensureAudioGraph } from '../../player/sound/audio-chain';

const PACE = 2000;
/** In seconds. Closer than that the server doesn't know where the other one is, and each jump would be heard. */
const TOLERANCE = 2.5;
/** The next question doesn't wait for the answer, but none is waited for forever. */
const timeLimit = 10_000;

interface ListenStatus {
  /** Whether the user can be followed right now. */
  active: boolean;
  track_name: TrackName;
  playing: boolean;
  position_ms: number;
}

interface Followed {
  readonly id: number;
  readonly name: string;
  readonly source: PlaybackSource;
  poll?: Poll;
  /** Numbers of the newest question, and of the newest one whose answer was applied. */
  asked: number;
  applied: number;
}

let followed: Followed | undefined;

export const followedUser = (): Pick<Followed, 'id' | 'name' | 'source'> | undefined => followed;

type Listener = (track: TrackName | null) => void;
const listeners: Listener[] = [];

/** Calls back with each new track, and with null when somebody is followed from now on, or nobody any more. */
export function onHeardTrack(listener: Listener): void {
  listeners.push(listener);
}

/** The friend's track, which doesn't lie in the user's library. */
function setTrack(track: TrackName | null): void {
  const { listenAlongState: along, queueArtCache } = state;
  // Its cover can be had only as long as the friend plays it.
  if (along?.lastTrack) queueArtCache.delete(along.lastTrack);
  if (along) along.lastTrack = track;
  state.currentTrackName = track;
  for (const listener of listeners) listener(track);
}

function load(id: number, track: TrackName): void {
  const { audioEl } = state;
  setTrack(track);
  state.currentQueue = [track];
  state.baseQueue = [track];
  state.currentIndex = 0;
  ensureAudioGraph();
  audioEl.src = `${API_BASE}${route`/api/listen/stream/${id}/${track}?token=${authToken()}`}`;
  showNowPlayingUi();
}

/** The other one's song goes on while it loads here: it begins where that one is by then. */
function catchUp(position: number): void {
  const { audioEl } = state;
  const { src } = audioEl;
  const heardAt = performance.now();
  const place = () => position + (performance.now() - heardAt) / 1000;
  audioEl.addEventListener(
    'canplay',
    () => {
      if (audioEl.src === src && !audioEl.paused && place() < audioEl.duration) audioEl.currentTime = place();
    },
    { once: true },
  );
}

function keepInStep(playing: boolean, position: number): void {
  const { audioEl } = state;
  if (!playing) {
    audioEl.pause();
    return;
  }
  // The other one is through with it: the song runs out here, and doesn't begin again.
  if (position >= audioEl.duration) return;
  // One jump after the other would never let a slow line come to sound.
  const waits = !audioEl.paused && isLoading(audioEl);
  if (!waits && Math.abs(audioEl.currentTime - position) > TOLERANCE) audioEl.currentTime = position;
  if (!audioEl.paused || audioEl.ended) return;
  ensureAudioGraph();
  if (audioEl.error) loadAgain(audioEl);
  // The next answer tries it again.
  audioEl.play().catch(() => {});
}

export async function listenAlongPollOnce(): Promise<void> {
  const mine = followed;
  if (!mine) return;
  const number = ++mine.asked;
  const path = route`/api/listen/status/${mine.id}`;
  const reply = await requestQuietly<ListenStatus>(path, { timeLimit });
  if (mine !== followed || number < mine.applied || isNoNews(reply)) return;
  mine.applied = number;
  const { ok, active, track_name: track, playing = false, position_ms = 0 } = reply;
  if (!ok || !active) {
    stopListenAlong();
    page.showToast(tf('{0} ist nicht mehr zu hören – das Mithören ist beendet', mine.name));
    return;
  }
  // It goes on when what sounds above it has ended.
  if (!track || isRunning('upload', 'onAir', 'shared')) return;
  const position = position_ms / 1000;
  if (track !== state.listenAlongState?.lastTrack) {
    load(mine.id, track);
    if (playing) catchUp(position);
  }
  keepInStep(playing, position);
  void page.renderNowPlaying();
}

function letGo(mine: Followed): void {
  if (mine !== followed) return;
  mine.poll?.stop();
  followed = undefined;
  const { audioEl, listenAlongState: along } = state;
  audioEl.pause();
  // A press on play must not bring the friend's song back.
  audioEl.removeAttribute('src');
  audioEl.load();
  setTrack(null);
  if (along) along.userId = null;
}

export function stopListenAlong(): void {
  if (!followed) return;
  haptic(8);
  const { source } = followed;
  source.end();
  sourceEnded(source);
}

/** The keyboard's media keys don't know whose music it is. */
export function sayWhoLeads(): void {
  page.showToast(
    tf('{0} bestimmt, was läuft – mit „Beenden“ steuerst du wieder selbst', followed?.name ?? ''),
  );
}

export function followUser(id: number, name: string): void {
  haptic();
  stopListenAlong();
  const served = { toggle: sayWhoLeads, next: sayWhoLeads, prev: sayWhoLeads };
  const source: PlaybackSource = { kind: 'along', end: () => letGo(mine), served };
  const mine: Followed = { id, name, source, asked: 0, applied: 0 };
  startSource(source);
  // The own song may be fading out, and would take the friend's with it.
  forgetPause();
  state.audioEl.pause();
  followed = mine;
  if (state.listenAlongState) state.listenAlongState.userId = id;
  setTrack(null);
  mine.poll = startPoll(() => void listenAlongPollOnce(), { every: PACE });
}

export function startFollowing(): void {
  provide(state, { listenAlongState: { active: false, userId: null, lastTrack: null } });
  onSignInChange(stopListenAlong);
}
