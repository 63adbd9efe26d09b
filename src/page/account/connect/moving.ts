/** Moves the music from where it plays to another of the user's devices. */
import { API, page, state } from '../../core/page';
import { t, tf } from '../../core/text';
import type { ConnectDevice, ConnectState } from '../../facades/account';
import { servedSource, startOwnQueue } from '../../player/playback/sources';
import { playQueue } from '../../player/queue/change-queue';
import { isOverdue, openChoice } from './chosen-song';
import { connect } from './connect-state';
import { callOff, playOn, stopOn } from './device-commands';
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
  if (servedSource() && !target.state.playing) {
    page.showToast(t('Diese Musik lässt sich nicht auf andere Geräte bringen – sie bleibt hier'));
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
  const moving = playOn(target, music);
  if (source) stopOn(source);
  const { position_ms: position_now_ms, ...moved } = loadData(music);
  const { track_name, duration_ms } = music;
  attach(target, { ...target.state, ...moved, queue_start: 0, track_name, duration_ms, position_now_ms });
  expectTrack(track_name);
  page.showToast(tf('Wiedergabe auf {0}', target.name));
  void moving.then((outcome) => {
    if (outcome === 'taken' || connect.controlling?.device_id !== target.device_id) return;
    // The music is back where it was. After a lost answer it waits there, since the device may be playing.
    if (source) attach(source, { ...music, playing: false });
    else detach(true);
    if (outcome === 'refused' && music.playing) void API.resume();
  });
}

/** Plays what the user has chosen for the steered device, which doesn't take it. */
export function playChoiceHere(): void {
  const choice = openChoice();
  if (!choice) return;
  connect.userDetached = true;
  detach(false);
  void playQueue(choice.queue, choice.index, choice.base);
}

/** Plays a song here that the steered device was to play, and hasn't told of in time. Says whether it does. */
export function playUntakenSong(askedAt: number): boolean {
  const { controlling, remote } = connect;
  const choice = openChoice();
  if (!controlling || !remote?.playing || !choice || !isOverdue(choice, askedAt)) return false;
  callOff(controlling);
  page.showToast(tf('{0} ist nicht mehr erreichbar', controlling.name || t('Gerät')));
  playChoiceHere();
  return true;
}

/** The player here takes over the steered device's song and queue, in silence, and goes on with them when it is asked to. */
export function holdHere(): void {
  if (!connect.controlling) return;
  const position = remotePosition();
  detach(false);
  state.audioEl.currentTime = position / 1000;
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
