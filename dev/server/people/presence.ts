/** Who is there and what they hear: as their programs report it, else as they live by the clock. */

import type { TrackName } from '../../../src/shared/records';
import type { Account } from '../accounts';
import { keep } from '../world';
import { livedPresence } from './daily-lives';

/** Somebody is there as long as the next request is sure to come. */
const LASTS_MS = 60_000;
/** A program reports every two seconds as long as something is loaded. One that is closed says nothing more. */
const REPORT_LASTS_MS = 15_000;

export interface Presence {
  /** The names of the devices; without any, the person isn't there. */
  devices: readonly string[];
  /** Unix milliseconds. */
  lastSeen: number;
  isPlaying: boolean;
  /** Doesn't show what plays. */
  isPrivate: boolean;
  /** What others may see and hear. */
  track?: TrackName;
  positionMs: number;
}

/** What a program says of its player. */
type Report = Pick<Presence, 'track' | 'isPlaying' | 'isPrivate' | 'positionMs'>;

const reports = keep((_: Account): { last?: Report & { at: number } } => ({}));

export function reportPlayer(account: Account, report: Report): void {
  reports(account).last = { ...report, at: Date.now() };
}

/** Whether a program is signed in as the account. */
export const isSignedIn = ({ seenAt }: Account): boolean => Date.now() - seenAt < LASTS_MS;

export function presenceOf(account: Account): Presence {
  const { life, music, seenAt } = account;
  if (life && !isSignedIn(account)) return livedPresence(life, music.library.values());

  const { last } = reports(account);
  const nothing = { isPlaying: false, isPrivate: false, positionMs: 0, at: 0 };
  const { at, ...player } = last && Date.now() - last.at < REPORT_LASTS_MS ? last : nothing;
  return {
    devices: isSignedIn(account) ? ['Windows-App'] : [],
    lastSeen: seenAt,
    ...player,
    positionMs: player.positionMs + (player.isPlaying ? Date.now() - at : 0),
  };
}
