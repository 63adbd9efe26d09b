/** Does what the user asks of this device from another one, with the player's ordinary controls. */
import { clamp } from '../../../shared/clamp';
import type { TrackName } from '../../../shared/records';
import { wait } from '../../../shared/wait';
import { page, state } from '../../core/page';
import { changeVolume } from '../../player/bars/volume';
import { isRunning } from '../../player/playback/sources';
import { playFrom, playingState, playPrevInQueue, seekTo, togglePlay } from '../../player/playback/transport';
import { enqueue, playQueue } from '../../player/queue/change-queue';
import { switchRepeat, switchShuffle, toggleShuffle } from '../../player/queue/shuffle-and-repeat';
import { connect } from './connect-state';
import { numberOf, repeatOf } from './read-devices';
import { detach } from './steering';

export interface ConnectCommand {
  type: string;
  data?: Readonly<Record<string, unknown>> | null;
}
type CommandData = Readonly<Record<string, unknown>>;

/** What begins music here, or changes it, ends the steering of another device. */
const BEGIN_HERE = ['load', 'play', 'toggle', 'jump', 'add'];
/** Milliseconds: neither the next command nor the report to the others waits for the sound of a slow song. */
const LONGEST_WAIT = 250;

const isName = (value: unknown): value is TrackName => typeof value === 'string' && value !== '';

/** Plays another device's queue from where that was. */
export async function loadHere(data: CommandData): Promise<void> {
  const queue = Array.isArray(data['queue']) ? data['queue'].filter(isName) : [];
  if (queue.length === 0) return;
  const index = clamp(Math.floor(numberOf(data['queue_index'])), 0, queue.length - 1);
  switchShuffle(Boolean(data['shuffle']));
  switchRepeat(repeatOf(data['repeat']));
  const started = playQueue(queue, index);
  const position = numberOf(data['position_ms']);
  // Until the song's length is known, the element keeps it as the place to begin at.
  if (position > 0) state.audioEl.currentTime = position / 1000;
  if (data['playing'] === false) state.audioEl.pause();
  await started;
}

async function setPlaying(wanted: boolean): Promise<void> {
  const { current, playing } = await playingState();
  if (current && playing !== wanted) await togglePlay();
}

/** A jam goes on: it isn't the user's music alone, and a guest's press on its button begins the own queue. */
async function pause(): Promise<void> {
  if (!isRunning('jam') || isRunning('upload')) await setPlaying(false);
}

const effects: Readonly<Record<string, (data: CommandData) => unknown>> = {
  load: loadHere,
  play: () => setPlaying(true),
  pause,
  stop: pause,
  toggle: togglePlay,
  next: () => page.playNextInQueue(),
  prev: playPrevInQueue,
  seek: (data) => seekTo(numberOf(data['position_ms'])),
  volume: (data) => changeVolume(Math.round(clamp(numberOf(data['value'])) * 100)),
  shuffle: (data) => state.shuffleOn !== Boolean(data['value']) && toggleShuffle(),
  repeat: (data) => !isRunning('along') && switchRepeat(repeatOf(data['value'])),
  jump: (data) => playFrom(numberOf(data['index'])),
  add: (data) => isName(data['track']) && enqueue(data['track'], data['next'] === true ? 'next' : 'end'),
};

/** Completes when the command has taken effect. */
export async function carryOut({ type, data }: ConnectCommand): Promise<void> {
  const effect = Object.hasOwn(effects, type) ? effects[type] : undefined;
  if (!effect) return;
  if (connect.controlling) {
    if (!BEGIN_HERE.includes(type)) return;
    connect.userDetached = true;
    detach(false);
  }
  await Promise.race([effect(data ?? {}), wait(LONGEST_WAIT)]);
  void page.renderNowPlaying();
}
