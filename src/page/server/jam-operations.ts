/** Jams: listening together to one queue that the server keeps. */
import type { TrackName } from '../../shared/records';
import { page } from '../core/page';
import { route } from '../core/request';

export interface JamTrack {
  id: string | number;
  name: TrackName;
  uploaded_by_name: string;
}

export interface JamSession {
  code: string;
  host_name: string;
  now_playing: TrackName | null;
  participant_count: number;
}

export interface JamStateReply {
  host_name: string;
  participant_count: number;
  is_host: boolean;
  queue: JamTrack[];
  current_index: number;
  playing: boolean;
  position_ms: number;
}

export type JamAction = 'play' | 'pause' | 'next' | 'prev' | 'select' | 'remove';

/** An answer that comes later says nothing of the moment any more. */
const LONGEST_WAIT = 5000;

export const jamOperations = {
  jamCreate: () => page.request<{ code: string }>('/api/jam/create', { json: {} }),
  jamJoin: (code: string) => page.request<{ host_name: string }>('/api/jam/join', { json: { code } }),
  jamListActive: () => page.request<{ sessions: JamSession[] }>('/api/jam/list'),
  /** `ok` is false once the jam is over for this user. */
  jamState: (code: string) =>
    page.request<JamStateReply>(route`/api/jam/state?code=${code}`, { timeLimit: LONGEST_WAIT }),
  jamControl: (code: string, action: JamAction, extra?: { index?: number; track_id?: JamTrack['id'] }) =>
    page.request('/api/jam/control', { json: { code, action, ...extra } }),
  jamLeave: (code: string) => page.request('/api/jam/leave', { json: { code }, timeLimit: LONGEST_WAIT }),
  jamQueueUpload: (
    code: string,
    name: TrackName,
    bytes: Blob | ArrayBuffer,
    signal: AbortSignal | null = null,
  ) => page.request(route`/api/jam/queue/upload?code=${code}&name=${name}`, { bytes, signal }),
};
