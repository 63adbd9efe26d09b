/**
 * Layers on the player's operations, above all others: while another device is steered they send it what the player's
 * controls ask for, and answer at once; else every call goes on to this device's player.
 */
import { clamp } from '../../../shared/clamp';
import type { TrackName } from '../../../shared/records';
import { API, type ApiOperations, page, state, wrap } from '../../core/page';
import { tf } from '../../core/text';
import type { ConnectState } from '../../facades/account';
import { answer } from '../../server/replies';
import { changeChoice, forgetChoice, rememberChoice } from './chosen-song';
import { connect, type RemoteState } from './connect-state';
import { send } from './device-commands';
import { playChoiceHere } from './moving';
import { own, resumeOwn, type SteeredOperation } from './own-player';
import { excerpt } from './queue-excerpt';
import { isSameList, optimistic, remoteNow, showRemote } from './remote-state';
import { disconnect } from './steering';

/** A drag of the volume is one command. */
const VOLUME_DELAY = 150;
let volumeTimer: ReturnType<typeof setTimeout> | undefined;

/** The steered device's queue as it was shuffled here: until the device reports, nobody knows its own order. */
let guessed: readonly TrackName[] | undefined;

const done = () => answer({});

/** Shows the change, and sends the command for it. */
function ask(changes: Partial<ConnectState>, type: string, data?: object) {
  optimistic(changes);
  send(type, data);
  return done();
}

function skip(type: 'next' | 'prev') {
  forgetChoice();
  return ask({}, type);
}

function sendVolume(volume: number): void {
  clearTimeout(volumeTimer);
  const device = connect.controlling;
  volumeTimer = setTimeout(() => {
    if (connect.controlling?.device_id === device?.device_id) send('volume', { value: volume });
  }, VOLUME_DELAY);
}

/** The names that are in a queue more often than in the former one. */
function addedNames(names: readonly TrackName[], former: readonly TrackName[]): TrackName[] {
  const rest = new Map<TrackName, number>();
  for (const name of former) rest.set(name, (rest.get(name) ?? 0) + 1);
  return names.filter((name) => {
    const count = rest.get(name) ?? 0;
    rest.set(name, count - 1);
    return count <= 0;
  });
}

function changeRemoteQueue(names: readonly TrackName[], index: number, remote: RemoteState): void {
  const { shuffleOn: shuffle } = state;
  if (connect.controlling?.echo) {
    optimistic({ queue: names, queue_index: index, shuffle });
    send('queue', { ...excerpt(names, index), shuffle });
    return;
  }
  const added = addedNames(names, remote.queue);
  for (const track of added) send('add', { track, next: names[index + 1] === track });
  if (shuffle !== remote.shuffle) send('shuffle', { value: shuffle });
  else if (added.length === 0) {
    // Devices know no command to take an entry out or to move it, so that it goes back to its place.
    showRemote();
    if (isSameList(names, remote.queue)) return;
    page.showToast(
      tf(
        'Auf {0} lassen sich Songs nur hinzufügen, nicht verschieben oder entfernen',
        connect.controlling?.name ?? '',
      ),
    );
    return;
  }
  if (shuffle !== remote.shuffle || remote.queue === guessed) guessed = names;
  optimistic({ queue: names, queue_index: index, shuffle });
  changeChoice(names, index);
}

/** What the operations do while another device is steered. */
const remotely: Pick<ApiOperations, SteeredOperation> = {
  playerState: async () => remoteNow() ?? own.playerState(),
  pause: () => ask({ playing: false }, 'pause'),
  resume: () => ask({ playing: true }, 'play'),
  next: () => skip('next'),
  prev: () => skip('prev'),
  seek: (ms) => ask({ position_now_ms: ms }, 'seek', { position_ms: Math.floor(ms) }),
  async setVolume(level) {
    const volume = clamp(level / 100);
    optimistic({ volume });
    sendVolume(volume);
    return { ok: true };
  },
  getVolume: () => answer({ level: Math.round((connect.remote?.volume ?? 1) * 100) }),
  setRepeatMode(mode) {
    state.repeatMode = mode;
    return ask({ repeat: mode }, 'repeat', { value: mode });
  },
  // The device counts its own plays.
  reportPlay: done,
  setQueue(names, index) {
    // What shows below may be only a part of it.
    const { shuffleOn: shuffle, repeatMode: repeat, baseQueue: base } = state;
    const former = connect.remote?.queue ?? [];
    const isSame = former !== guessed && isSameList(names, former);
    const part = isSame ? { queue: former, queue_index: index } : excerpt(names, index);
    const queue_start = (isSame && connect.remote?.queue_start) || 0;
    const track_name = names[index] ?? '';
    optimistic({ ...part, queue_start, track_name, position_now_ms: 0, duration_ms: 0, playing: true });
    const sent = isSame
      ? send('jump', { index: queue_start + index })
      : send('load', { ...part, position_ms: 0, playing: true, shuffle, repeat });
    rememberChoice({ queue: names, index, base }, sent);
    void sent.then((outcome) => outcome === 'refused' && playChoiceHere());
    page.showToast(tf('Läuft auf {0}', connect.controlling?.name ?? ''));
    return done();
  },
  updateQueue(names, index) {
    if (connect.remote) changeRemoteQueue(names, index, connect.remote);
    return done();
  },
};

function steer<Name extends SteeredOperation>(name: Name): void {
  if (!API[name]) return;
  type Operation = (...args: unknown[]) => unknown;
  const here = name === 'resume' ? resumeOwn : (...args: unknown[]) => (own[name] as Operation)(...args);
  const layer: Operation = (...args) =>
    connect.controlling ? (remotely[name] as Operation)(...args) : (here as Operation)(...args);
  own[name] = wrap(API, name, layer as never) as ApiOperations[Name];
}

export function steerOperations(): void {
  for (const name of Object.keys(remotely) as SteeredOperation[]) steer(name);
  // Who ends the music altogether doesn't want it back with the device's next report.
  const stop: ApiOperations['stop'] = wrap(API, 'stop', () => {
    if (connect.controlling) {
      send('pause');
      disconnect();
    }
    return stop();
  });
}
