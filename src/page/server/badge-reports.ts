/** Reports what earns a badge and only the page can see. The server counts; a report that gets lost is lost. */
import { requestQuietly } from '../core/request';
import { authToken } from '../core/session';
import type { Badges } from '../facades/people';

const PAUSE = 5 * 60_000;
const reported = new Map<string, number>();

export const reportAchievement: Badges['ping'] = (kind) => {
  const now = Date.now();
  if (now - (reported.get(kind) ?? Number.NEGATIVE_INFINITY) < PAUSE) return;
  reported.set(kind, now);
  if (authToken()) void requestQuietly('/api/badges/ping', { json: { kind } });
};
