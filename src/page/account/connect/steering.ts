/** When this device begins to steer another one, and when that ends. */
import { assign } from '../../../shared/assign';
import { page, state } from '../../core/page';
import { onUserChange } from '../../core/session';
import { t, tf } from '../../core/text';
import type { ConnectDevice, ConnectState } from '../../facades/account';
import { syncVolumeSlider } from '../../player/bars/volume';
import { switchRepeat, switchShuffle } from '../../player/queue/shuffle-and-repeat';
import { connect, tellConnectChange } from './connect-state';
import { leaveEcho } from './echo/echo-state';
import { isFree, own, unloadElement } from './own-player';
import { applyRemote, isSettling } from './remote-state';

// The player's own queue is empty by then, and the former one isn't the new user's.
onUserChange(() => assign(connect, { controlling: null, remote: null, saved: null }));

function saveOwnQueue(): void {
  connect.saved = {
    queue: state.currentQueue,
    index: state.currentIndex,
    track: state.currentTrackName,
    base: state.baseQueue,
    shuffle: state.shuffleOn,
    repeat: state.repeatMode,
    known: {
      lastPlaySnapshot: state.lastPlaySnapshot,
      lastNowPlayingTrackForHistory: state.lastNowPlayingTrackForHistory,
    },
  };
  if (!state.audioEl.paused) void own.pause();
}

/** Shows a device's music in the player here, and sends that its commands. */
export function attach(device: ConnectDevice, playback: ConnectState = device.state): void {
  if (!connect.controlling) saveOwnQueue();
  connect.controlling = device;
  connect.remote = null;
  applyRemote(playback, Date.now());
  tellConnectChange();
}

/** Ends that; the device plays on. With `restore` the own queue comes back, paused, else the player keeps what it shows. */
export function detach(restore: boolean): void {
  const { controlling, saved } = connect;
  if (!controlling) return;
  assign(connect, { controlling: null, remote: null, saved: null });
  if (restore && saved) {
    state.currentQueue = [...saved.queue];
    state.currentIndex = saved.index;
    state.currentTrackName = saved.track;
    state.baseQueue = [...saved.base];
    switchShuffle(saved.shuffle);
    switchRepeat(saved.repeat);
    assign(state, saved.known);
  } else {
    unloadElement();
    // The other device counts this play.
    state.lastPlaySnapshot = { name: null, position_ms: 0, duration_ms: 0 };
  }
  // A station that is just starting takes its volume from here, and can't wait for the slider.
  state.currentVolumeLevel = Math.round(state.audioEl.volume * 100);
  void syncVolumeSlider();
  page.renderQueuePanel();
  void page.renderNowPlaying();
  tellConnectChange();
}

/** The user leaves the device, which isn't steered again by itself. */
export function disconnect(): void {
  if (connect.controlling?.echo) leaveEcho();
  connect.userDetached = true;
  detach(true);
}

/** The other device that plays the user's music, if there is one. */
function playingDevice(): ConnectDevice | undefined {
  const active = connect.devices.find(({ device_id }) => device_id === connect.activeId);
  return active && !active.is_self && active.state.playing && active.state.track_name ? active : undefined;
}

/** Decides after each report of the devices which one is steered. */
export function updateControl(askedAt: number): void {
  const { controlling, devices, activeId, lastActiveId } = connect;
  if (controlling?.echo) return;
  const active = playingDevice();
  if (activeId !== lastActiveId) {
    connect.lastActiveId = activeId;
    if (active) connect.userDetached = false;
  }
  if (!controlling) {
    if (active && !connect.userDetached && isFree()) attach(active);
    return;
  }
  const current = devices.find(({ device_id }) => device_id === controlling.device_id);
  if (!current) {
    page.showToast(tf('{0} ist nicht mehr erreichbar', controlling.name || t('Gerät')));
    detach(true);
    return;
  }
  // Music that was just sent to a device may still sound on the former one.
  const moves =
    active && active.device_id !== current.device_id && !current.state.playing && !isSettling(askedAt);
  connect.controlling = moves ? active : current;
  applyRemote(connect.controlling.state, askedAt);
}
