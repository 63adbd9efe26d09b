/**
 * The steered device's music in the player here: it shows at once what the user asks for, and afterwards what the device
 * reports.
 */
import { assign } from '../../../shared/assign';
import { coverAddress } from '../../core/addresses';
import { page, state } from '../../core/page';
import type { ConnectState } from '../../facades/account';
import { syncVolumeSlider } from '../../player/bars/volume';
import { startNowPlayingLoop } from '../../player/playback/transport';
import { switchRepeat, switchShuffle } from '../../player/queue/shuffle-and-repeat';
import type { PlayerStateRecord } from '../../server/player-operations';
import { openChoice } from './chosen-song';
import { isOnItsWay } from './command-order';
import { connect, type RemoteState } from './connect-state';
import { ECHO_SETTLE_TIME } from './echo/echo-state';
import { placeOfTrack } from './queue-excerpt';

/** Milliseconds in which a device may still report what was before the user's last wish; Echos take longer. */
const SETTLE_TIME = 2500;

/** In milliseconds. */
const POSITION_TOLERANCE = 600;

/** What the user has changed since the device's last sure report: reports that lack it are old. */
const wanted = { track: '', queue: false };

/** Whether the user's last wish may be missing in a report that was asked for at this time. */
export const isSettling = (askedAt: number) =>
  isOnItsWay(connect.controlling?.device_id ?? '') ||
  openChoice() !== undefined ||
  askedAt - connect.lastCmdAt < (connect.controlling?.echo ? ECHO_SETTLE_TIME : SETTLE_TIME);

export function remotePosition(): number {
  const { remote } = connect;
  if (!remote) return 0;
  const { position_now_ms, at, playing, duration_ms } = remote;
  const position = position_now_ms + (playing ? Date.now() - at : 0);
  return Math.max(0, Math.floor(duration_ms > 0 ? Math.min(position, duration_ms) : position));
}

/** What the player's bars show of the steered device; undefined while there is none. */
export function remoteNow(): PlayerStateRecord | undefined {
  if (!connect.remote) return undefined;
  const { track_name: current, playing, duration_ms } = connect.remote;
  const art = current && coverAddress(current);
  return { ok: true, playing, current, position_ms: remotePosition(), duration_ms, finished: false, art };
}

export const isSameList = (one: readonly string[], other: readonly string[]) =>
  one.length === other.length && one.every((name, index) => name === other[index]);

/** Gives the player the steered device's queue; says whether it was another one. */
function fillPlayer(remote: RemoteState): boolean {
  const { track_name, queue } = remote;
  const index = placeOfTrack(remote);
  const isSameQueue = isSameList(state.currentQueue, queue);
  const isSame = isSameQueue && state.currentIndex === index && (state.currentTrackName ?? '') === track_name;
  if (isSame) return false;
  if (!isSameQueue) {
    state.currentQueue = [...queue];
    state.baseQueue = [...queue];
  }
  state.currentIndex = index;
  state.currentTrackName = track_name || null;
  return true;
}

function show(remote: RemoteState, hasNewQueue = false): void {
  connect.remote = remote;
  if (fillPlayer(remote) || hasNewQueue) page.renderQueuePanel();
  if (remote.track_name && !state.npTimer) startNowPlayingLoop();
  if (Math.round(remote.volume * 100) !== state.currentVolumeLevel) void syncVolumeSlider();
  void page.renderNowPlaying();
}

/** Undoes what was changed here alone. */
export function showRemote(): void {
  if (connect.remote) show(connect.remote);
}

/** Shows what the user asks for before the device has done it. */
export function optimistic(changes: Partial<ConnectState>): void {
  const { remote } = connect;
  if (!remote) return;
  connect.lastCmdAt = Date.now();
  if (changes.track_name !== undefined) wanted.track = changes.track_name;
  if (changes.queue) wanted.queue = true;
  show({ ...remote, position_now_ms: remotePosition(), at: Date.now(), ...changes });
}

/** A device that has just got music to play still reports what it did before. */
export function expectTrack(track: string): void {
  connect.lastCmdAt = Date.now();
  wanted.track = track;
}

/** What a report tells in the moments after the user's wish: another track, as after a skip, but nothing that is old. */
function newsOf(reported: ConnectState, remote: RemoteState): Partial<RemoteState> {
  const { track_name, duration_ms, queue, queue_index, queue_start, position_now_ms, position_ms } = reported;
  if (wanted.track && track_name !== wanted.track) return {};
  wanted.track = '';
  const isOther = track_name !== remote.track_name;
  return {
    duration_ms,
    ...(!wanted.queue && { queue, queue_index, queue_start }),
    ...(isOther && { track_name, position_now_ms: position_now_ms ?? position_ms, at: Date.now() }),
  };
}

/** Takes over what the steered device reports. On a slow line that was asked for a while ago. */
export function applyRemote(reported: ConnectState, askedAt: number): void {
  const { remote } = connect;
  if (remote && isSettling(askedAt)) {
    show({ ...remote, ...newsOf(reported, remote) });
    return;
  }
  assign(wanted, { track: '', queue: false });
  if (state.shuffleOn !== reported.shuffle) switchShuffle(reported.shuffle);
  if (state.repeatMode !== reported.repeat) switchRepeat(reported.repeat);
  const position = reported.position_now_ms ?? reported.position_ms;
  // Reports take their time, now more, now less: the seconds would run unevenly.
  const isOnTime =
    remote?.track_name === reported.track_name && Math.abs(position - remotePosition()) < POSITION_TOLERANCE;
  show({ ...reported, position_now_ms: isOnTime ? remotePosition() : position, at: Date.now() }, !remote);
}
