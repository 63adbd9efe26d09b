/**
 * The song that the user has chosen for the steered device. One whose program was closed a moment ago still counts as
 * playing, and takes no song any more; until it has told of this one, the player keeps what it needs to play it here.
 */
import type { TrackName } from '../../../shared/records';
import { state } from '../../core/page';
import { isOnItsWay } from './command-order';
import { connect } from './connect-state';

/** Milliseconds in which a device tells that it plays the song. */
const PATIENCE = 6000;
/** By so many milliseconds a song that was begun anew may be ahead. */
const TOLERANCE = 3000;

interface Choice {
  queue: readonly TrackName[];
  index: number;
  /** The order without shuffle. */
  base: readonly TrackName[];
  device: string;
  /** What the device played until then. */
  former: TrackName;
  at: number;
}

let choice: Choice | undefined;

/** An Echo, which takes its time, is left out: it can't be closed. */
export function rememberChoice(queue: readonly TrackName[], index: number): void {
  const { controlling } = connect;
  if (!controlling || controlling.echo) return;
  const { device_id: device, state: playback } = controlling;
  choice = { queue, index, base: state.baseQueue, device, former: playback.track_name, at: Date.now() };
}

const reportOf = (device: string) => connect.devices.find(({ device_id }) => device_id === device)?.state;

/** Whether the device has gone on to another song, or begun the same one anew; or nobody waits for it any more. */
function isSettled({ queue, index, device, former, at }: Choice): boolean {
  if (connect.controlling?.device_id !== device) return true;
  const report = reportOf(device);
  // Who has just stopped the music there may have closed the program too.
  if (!report?.track_name) return false;
  const { track_name, position_now_ms = 0 } = report;
  return track_name !== former || (former === queue[index] && position_now_ms < Date.now() - at + TOLERANCE);
}

/** The choice that its device hasn't told of yet. */
export function openChoice(): Choice | undefined {
  if (choice && isSettled(choice)) choice = undefined;
  return choice;
}

/** Whether the device is gone, or had its time. */
export const isOverdue = ({ device, at }: Choice, askedAt: number) =>
  !reportOf(device) || (!isOnItsWay(device) && askedAt - at > PATIENCE);
