/** Who is live, whom the user follows, and what can be watched again, as the server last said it. */
import type { TrackName } from '../../../shared/records';
import { state } from '../../core/page';
import { perUser } from '../../core/session';
import { t } from '../../core/text';
import { createReading } from '../../core/turns';
import { listOf, withList } from '../../server/replies';
import { announceFollowed } from './live-notice';
import { askOnAir } from './on-air-request';
import { onRecordingChange } from './recording-actions';
import { RECORDING, type RecordingEntry } from './recording-cards';

/**
 * Used for DJs in all three lists, and as the base of the profile. Only id and name are certain;
 * those who draw the rest set their own defaults.
 */
export interface LiveDj {
  id: number;
  name: string;
  avatar?: string | null;
  /** Of the set that runs. */
  title?: string;
  live?: boolean;
  followers?: number;
  viewers?: number;
  /** Whether the picture shows them. */
  screen?: boolean;
  cam?: boolean;
  now?: { file?: TrackName; artist?: string; title?: string } | null;
}

interface Directory {
  live: LiveDj[];
  following?: readonly LiveDj[];
  /** Others to discover. */
  djs?: readonly LiveDj[];
  /** The user's own id. */
  me?: number | null;
}

/**
 * The time of the last request starts at minus infinity, so that the first loadRecordings passes
 * its one-minute check however young the page is.
 */
export const directory = perUser(() => ({
  found: undefined as Directory | undefined,
  /** Why nothing has been found yet. */
  problem: undefined as string | undefined,
  recordings: [] as RecordingEntry[],
  recordingsAskedAt: Number.NEGATIVE_INFINITY,
}));

/**
 * The id the server names comes first; the signed-in user's fills in while nothing is found or the
 * server names none. With neither, no DJ counts as the user's own.
 */
export const isOwnId = (djId: number): boolean =>
  djId === (directory().found?.me ?? state.currentAuthUser?.id);

const listeners: (() => void)[] = [];

/**
 * There is no way to take a listener out again, so register once, not with each opening of a view.
 */
export function onDirectoryChange(listener: () => void): void {
  listeners.push(listener);
}

function tell(): void {
  for (const listener of listeners) listener();
}

const DJ = { id: 'number', name: 'string' } as const;

/**
 * The lists are put in order before they are stored, and stored before followed DJs are announced,
 * so whoever reacts to the announcement finds the new state.
 */
const read = createReading(
  () => withList(askOnAir<Directory>('/api/onair/live'), 'live', DJ),
  (answer) => {
    const following = listOf(answer.following, DJ);
    directory().found = { ...answer, following, djs: listOf(answer.djs, DJ) };
    announceFollowed(following, answer.live);
  },
);

/** What was found before outlasts a failure. */
export async function loadDirectory(): Promise<void> {
  const mine = directory();
  const { ok, error = t('Nicht verfügbar') } = await read();
  mine.problem = ok ? undefined : error;
  // Told after a failure too, since the problem has to be shown.
  tell();
}

onRecordingChange((id, isGone) => {
  // Only a removal matters here: the entry is dropped at once, without asking the server again.
  if (!isGone) return;
  const mine = directory();
  mine.recordings = mine.recordings.filter((recording) => recording.id !== id);
  tell();
});

/**
 * In milliseconds: asked at 5,000, a call at 64,999 does nothing and one at 65,000 asks again.
 */
const RECORDINGS_LAST = 60_000;

export async function loadRecordings(): Promise<void> {
  const mine = directory();
  const now = performance.now();
  if (!state.currentAuthUser || now - mine.recordingsAskedAt < RECORDINGS_LAST) return;
  // Set before the wait, so that a second call during the request doesn't send another. A failed
  // request counts as well.
  mine.recordingsAskedAt = now;
  const answer = await withList(askOnAir<{ vods: RecordingEntry[] }>('/api/onair/vods'), 'vods', RECORDING);
  // A failure leaves the earlier recordings on show.
  if (!answer.ok) return;
  mine.recordings = answer.vods;
  tell();
}
