/** The song requests as the server last told them, and who shows them. */
import { type RequestOptions, serverModule } from '../../core/request';
import { authToken, perUser } from '../../core/session';
import { isStreamer } from '../streamer-mode/is-streamer';
import type { SongRequestState } from './request-records';

const ask = serverModule('kavoron_stream');
/** In milliseconds: a request that hangs mustn't keep the next look at the list from happening. */
const TIME_LIMIT = 15_000;

export const askStream = <Fields>(path: string, options?: RequestOptions) =>
  ask<Fields>(path, { timeLimit: TIME_LIMIT, ...options });

export const canAsk = (): boolean => isStreamer() && authToken() !== '';

export const songRequests = perUser(() => ({
  found: undefined as SongRequestState | undefined,
  /** Why nothing can be shown. */
  problem: undefined as string | undefined,
  /** The requests of the load before; undefined until there was one. */
  seen: undefined as ReadonlySet<number> | undefined,
  /** Those for which the server is doing something right now. */
  busy: new Set<number>(),
  /** Where the streamer wants the accepted ones in the queue. */
  places: new Map<number, 'next' | 'end'>(),
}));

const listeners: (() => void)[] = [];

export function onRequestsChange(listener: () => void): void {
  listeners.push(listener);
}

export function tellRequestsChange(): void {
  for (const listener of listeners) listener();
}
