/** OBS on a DJ's computer, as far as the server sees it: it sends, with good settings or bad ones, or it doesn't. */

import { randomUUID } from 'node:crypto';
import type { Account } from '../accounts';
import { keep } from '../world';
import { finishedSegments } from './film';
import { programBroadcast } from './ingest';

interface ObsStream {
  /** Unix milliseconds. */
  startedAt: number;
  video: string;
  audio: string;
  /** The server has to convert a picture that isn't H.264. */
  transcode: boolean;
  /** Megabits a second. */
  mbit: number;
  /** Seconds between key frames. */
  segment: number;
  /** The connection broke, and the server waits for OBS. */
  reconnecting: boolean;
}

const goodSettings = {
  video: 'h264 1920×1080 60 fps',
  audio: 'aac 48000 Hz',
  transcode: false,
  mbit: 8.6,
  segment: 2,
  reconnecting: false,
};

export const obs = keep((_: Account): { key: string; stream?: ObsStream } => ({ key: randomUUID() }));

/** Lets OBS send for the account: `startObs(account, { segment: 10 })` with too few key frames. */
export function startObs(account: Account, settings: Partial<ObsStream> = {}): void {
  obs(account).stream = { startedAt: Date.now(), ...goodSettings, ...settings };
}

export function stopObs(account: Account): void {
  delete obs(account).stream;
}

/** OBS has to be told the new one, and doesn't get on with the old one. */
export function newKey(account: Account): void {
  obs(account).key = randomUUID();
  stopObs(account);
}

/** What the program's OBS mode is told. */
export function obsStatus(account: Account) {
  const { key, stream } = obs(account);
  const { startedAt = 0, ...settings } = stream ?? {};
  return {
    server: 'rtmp://127.0.0.1/live',
    key,
    ready: true,
    busy: programBroadcast(account) !== undefined,
    server_now: Date.now() / 1000,
    live: stream
      ? { started: startedAt / 1000, viewers: 0, ready: finishedSegments(startedAt) > 1, ...settings }
      : null,
  };
}
