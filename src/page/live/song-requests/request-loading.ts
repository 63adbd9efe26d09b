/** Loads the song requests, announces new ones, and has accepted songs claimed. */
import { page } from '../../core/page';
import { lacksRoute } from '../../core/request';
import { t, tf } from '../../core/text';
import { createReading } from '../../core/turns';
import { listOf, withList } from '../../server/replies';
import { claimReady } from './claims';
import type { SongRequest, SongRequestState } from './request-records';
import { askStream, canAsk, songRequests, tellRequestsChange } from './request-state';
import { ruleChanges } from './rule-changes';

function announceNew(requests: readonly SongRequest[]): void {
  const mine = songRequests();
  const { seen } = mine;
  mine.seen = new Set(requests.map(({ id }) => id));
  for (const { id, platform, viewer, title, query = '' } of requests) {
    if (!seen || seen.has(id) || platform === 'test') continue;
    page.showToast(tf('🎤 Neuer Wunsch von @{0}: {1}', viewer, title || query));
  }
}

/** What a request must have. */
const REQUEST = { id: 'number', status: 'string', viewer: 'string' } as const;

/** What the server has stored meanwhile may be newer than its answer. */
async function ask() {
  const { result, changed } = await ruleChanges.during(() =>
    withList(askStream<SongRequestState>('/api/stream/state'), 'requests', REQUEST),
  );
  return { ...result, settings: Object.assign({}, result.settings, ...changed) };
}

const read = createReading(ask, (answer) => {
  const mine = songRequests();
  announceNew(answer.requests);
  mine.found = { ...answer, history: listOf(answer.history, REQUEST) };
  mine.problem = undefined;
});

/** With `isWanted` somebody looks, and hears of a failure; otherwise what was there stays. */
export async function loadRequests(isWanted = false): Promise<void> {
  if (!canAsk()) return;
  const mine = songRequests();
  const reply = await read();
  if (!reply.ok && (isWanted || lacksRoute(reply))) mine.problem = reply.error ?? t('Nicht verfügbar');
  tellRequestsChange();
  if (mine === songRequests()) await claimReady(reply.ok ? mine.found : undefined);
}
