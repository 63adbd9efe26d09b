/**
 * The song that the user has chosen for the steered device. One whose program was closed a moment ago still counts as
 * playing, and takes no song any more; until it has told of this one, the player keeps what it needs to play it here.
 */
import { assign } from '../../../shared/assign';
import type { TrackName } from '../../../shared/records';
import { state } from '../../core/page';
import type { ConnectState } from '../../facades/account';
import { connect } from './connect-state';

/**
 * Milliseconds in which a device tells that it plays the song, once the server has the command for it. One that nobody looks
 * at reports every four seconds: it hears of the command in one report, and tells what came of it in the next.
 */
const PATIENCE = 10_000;
/** By so many milliseconds a song that was begun anew may be ahead. */
const TOLERANCE = 3000;

interface Choice {
  queue: readonly TrackName[];
  index: number;
  /** The order without shuffle. */
  base: readonly TrackName[];
  device: string;
  /** What the device had told last. */
  former: ConnectState;
  at: number;
  /** When the server had the command, or nobody could say any more whether it had. */
  sentAt?: number;
}

let choice: Choice | undefined;

/** An Echo, which takes its time, is left out: it can't be closed. `sent` is the command on its way. */
export function rememberChoice(
  music: Pick<Choice, 'queue' | 'index' | 'base'>,
  sent: Promise<unknown>,
): void {
  const { controlling } = connect;
  if (!controlling || controlling.echo) return;
  const { device_id: device, state: former } = controlling;
  const chosen: Choice = { ...music, device, former, at: Date.now() };
  choice = chosen;
  void sent.then(() => {
    chosen.sentAt = Date.now();
  });
}

/** The user wants another song of the device by now, and only the device knows which. */
export function forgetChoice(): void {
  choice = undefined;
}

/** The user has put another queue around the song. */
export function changeChoice(queue: readonly TrackName[], index: number): void {
  const open = openChoice();
  if (open) assign(open, { queue, index, base: state.baseQueue });
}

const reportOf = (device: string) => connect.devices.find(({ device_id }) => device_id === device)?.state;

const hadItsTime = ({ sentAt }: Choice, now: number) => sentAt !== undefined && now - sentAt > PATIENCE;

/** Whether the device has gone on to another song, or begun the same one anew; or nobody waits for it any more. */
function isSettled(open: Choice): boolean {
  const { queue, index, device, former, at } = open;
  if (connect.controlling?.device_id !== device) return true;
  const report = reportOf(device);
  // Who has just stopped the music there may have closed the program too.
  if (!report?.track_name) return false;
  const { track_name, position_ms, position_now_ms = 0 } = report;
  if (track_name !== former.track_name) return true;
  // A closed program tells nothing new. One that does had the song, and its own user has gone back since.
  if (hadItsTime(open, Date.now()) && position_ms !== former.position_ms) return true;
  return track_name === queue[index] && position_now_ms < Date.now() - at + TOLERANCE;
}

/** The choice that its device hasn't told of yet. */
export function openChoice(): Choice | undefined {
  if (choice && isSettled(choice)) choice = undefined;
  return choice;
}

/** Whether the device is gone, or had its time. */
export const isOverdue = (open: Choice, askedAt: number) =>
  !reportOf(open.device) || hadItsTime(open, askedAt);
