/** Moves the music from where it plays to another of the user's devices. */
import { page } from '../../core/page';
import { t, tf } from '../../core/text';
import type { ConnectDevice, ConnectState } from '../../facades/account';
import { startOwnQueue } from '../../player/playback/sources';
import { connect } from './connect-state';
import { playOn, stopOn } from './device-commands';
import { loadHere } from './incoming-commands';
import { ownState } from './own-player';
import { loadData } from './queue-excerpt';
import { expectTrack, remotePosition } from './remote-state';
import { attach, detach } from './steering';

/** What the steered device plays, as the user sees and hears it now. */
const remoteMusic = (): ConnectState | null =>
  connect.remote && { ...connect.remote, position_now_ms: remotePosition() };

export function transferTo(target: ConnectDevice): void {
  if (target.is_self) {
    playHere();
    return;
  }
  const source = connect.controlling;
  if (source?.device_id === target.device_id) return;
  const music = remoteMusic() ?? ownState();
  // The player's bars can't show a station, and what plays there.
  startOwnQueue();
  connect.userDetached = false;
  if (!music.track_name) {
    attach(target);
    return;
  }
  const isTaken = playOn(target, music);
  if (source) stopOn(source);
  const { position_ms: position_now_ms, ...moved } = loadData(music);
  const { track_name, duration_ms } = music;
  attach(target, { ...target.state, ...moved, track_name, duration_ms, position_now_ms });
  expectTrack(track_name);
  page.showToast(tf('Wiedergabe auf {0}', target.name));
  void isTaken.then((taken) => {
    if (taken || connect.controlling?.device_id !== target.device_id) return;
    // The music waits where it was.
    if (source) attach(source, { ...music, playing: false });
    else detach(true);
  });
}

/** Brings the steered device's music here. */
export function playHere(): void {
  const source = connect.controlling;
  if (!source) return;
  const music = remoteMusic();
  connect.userDetached = true;
  stopOn(source);
  // A device without music has none to put in the place of the own queue.
  detach(!music?.track_name);
  if (music?.track_name) void loadHere(loadData(music));
  page.showToast(t('Wiedergabe auf diesem PC'));
}
