/** What people do all day while nobody is signed in as them: each has a rhythm, which the clock repeats. */

import type { Track } from '../accounts';
import { placeInRound } from './deck';
import type { Presence } from './presence';

type Doing = 'hears' | 'hears privately' | 'pauses' | 'is there' | 'is away';

export interface Life {
  device: string;
  rhythm: readonly (readonly [doing: Doing, minutes: number])[];
}

const MINUTE = 60_000;
const isHearing = (doing: Doing): boolean => doing === 'hears' || doing === 'hears privately';

/** What somebody with these tracks does now. After a pause the music goes on where it stopped. */
export function livedPresence({ device, rhythm }: Life, tracks: Iterable<Track>): Presence {
  const lengthOf = (parts: Life['rhythm']) => parts.reduce((sum, [, minutes]) => sum + minutes * MINUTE, 0);
  const now = Date.now();
  let elapsed = now % lengthOf(rhythm);
  let heardMs = Math.floor(now / lengthOf(rhythm)) * lengthOf(rhythm.filter(([doing]) => isHearing(doing)));
  let doing: Doing = 'is away';
  for (const [next, minutes] of rhythm) {
    doing = next;
    if (isHearing(doing)) heardMs += Math.min(elapsed, minutes * MINUTE);
    if (elapsed < minutes * MINUTE) break;
    elapsed -= minutes * MINUTE;
  }

  const round = Array.from(tracks, ({ name, duration_s }) => ({ name, durationMs: duration_s * 1000 }));
  const place = doing === 'hears' || doing === 'pauses' ? placeInRound(round, heardMs) : undefined;
  return {
    devices: doing === 'is away' ? [] : [device],
    lastSeen: doing === 'is away' ? now - elapsed : now,
    isPlaying: isHearing(doing),
    isPrivate: doing === 'hears privately',
    ...(place && { track: place.track.name }),
    positionMs: place?.positionMs ?? 0,
  };
}
