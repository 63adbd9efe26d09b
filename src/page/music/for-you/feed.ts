/**
 * The feed: shelves that the server puts together for the user. Where it is too old for them, the home view's own shelves
 * of recommendations stand in until the page is loaded again.
 */

import { page, wrap } from '../../core/page';
import { lacksRoute, type Reply, RequestFailed, serverModule } from '../../core/request';
import { onSignInChange, perUser } from '../../core/session';
import { t } from '../../core/text';
import { clearDiscoveries, showFailure } from '../home/discoveries';
import { type FeedItems, type FeedShelf, readShelves, textOfTrack } from './feed-records';
import { clearFeed, host, showFeed, showLoading, showSkeleton } from './feed-shelves';

const FRESH = 10 * 60_000;

/** Null until the server has answered. */
export const state: { available: boolean | null } = { available: null };

interface Held {
  shelves?: readonly FeedShelf[];
  loadedAt: number;
  loading?: Promise<void> | undefined;
}
const held = perUser((): Held => ({ loadedAt: 0 }));

const older: (() => Promise<void>)[] = [];

/** A server without this module says so, or answers with a page of another kind. */
async function ask(refresh: boolean): Promise<Reply<{ shelves: unknown }> | 'missing'> {
  try {
    const reply = await page.request<{ shelves: unknown }>(`/api/foryou/feed${refresh ? '?refresh=1' : ''}`);
    return lacksRoute(reply) ? 'missing' : reply;
  } catch (failure) {
    if (!(failure instanceof RequestFailed)) throw failure;
    return failure.cause instanceof SyntaxError ? 'missing' : { ok: false };
  }
}

/** Who is about to press something shall hit what was meant. */
function whenUnpointed(change: () => void): void {
  if (host.matches(':hover')) host.addEventListener('pointerleave', change, { once: true });
  else change();
}

async function load(mine: Held, refresh: boolean): Promise<void> {
  showLoading(true);
  const reply = await ask(refresh);
  // Somebody else has signed in meanwhile.
  if (mine !== held()) return;
  showLoading(false);
  if (reply === 'missing') {
    state.available = false;
    clearFeed();
    for (const loadOlder of older) void loadOlder();
  } else if (reply.ok) {
    const isFirst = !mine.shelves;
    state.available = true;
    mine.shelves = readShelves(reply.shelves);
    mine.loadedAt = Date.now();
    clearDiscoveries();
    const draw = () => mine === held() && void showFeed(mine.shelves ?? []);
    if (isFirst || refresh) draw();
    else whenUnpointed(draw);
    if (refresh) page.showToast(t('Empfehlungen neu berechnet'));
  } else if (!mine.shelves) {
    clearFeed();
    showFailure();
  }
}

/** `refresh` has the server put the feed together anew. Who asks while one is under way gets that one. */
export async function loadFeed(refresh = false): Promise<void> {
  const mine = held();
  if (!mine.loading && !refresh && mine.shelves && Date.now() - mine.loadedAt < FRESH) return;
  mine.loading ??= load(mine, refresh).finally(() => {
    mine.loading = undefined;
  });
  await mine.loading;
}

const askModule = serverModule('kavoron_foryou');

interface Unwanted {
  /** "Artist - Title". */
  track?: string;
  artist?: string;
}

/** The shelves without what the user doesn't want, and without those that would be empty. */
function withoutThese(shelves: readonly FeedShelf[], { track, artist }: Unwanted): FeedShelf[] {
  const unwanted = (track ?? artist ?? '').toLowerCase();
  const isWanted = (item: { artist?: string; title?: string; name?: string }) => {
    const { artist: by = '', title = '', name = '' } = item;
    const texts = track === undefined ? [by, name] : [textOfTrack({ artist: by, title })];
    return !texts.some((text) => text.toLowerCase() === unwanted);
  };
  return shelves
    .map((shelf) => {
      const items = shelf.content.items.filter(isWanted);
      return { ...shelf, content: { ...shelf.content, items } as FeedItems };
    })
    .filter(({ content }) => content.items.length > 0);
}

/** Has the server never suggest a song or an artist again. */
export async function hide(unwanted: Unwanted): Promise<void> {
  const mine = held();
  const { ok, error } = await askModule('/api/foryou/hide', { json: unwanted });
  if (!ok) return page.showToast(error ?? t('Fehler'));
  if (mine.shelves) {
    mine.shelves = withoutThese(mine.shelves, unwanted);
    if (mine === held()) void showFeed(mine.shelves);
  }
  page.showToast(t('Wird nicht mehr vorgeschlagen'));
}

export function startFeed(): void {
  for (const name of ['loadHomeRecommendations', 'loadHomeNewReleases', 'loadHomeMore'] as const) {
    const beneath = wrap(page, name, async () => {
      if (state.available === false) await beneath();
      else if (name === 'loadHomeRecommendations') await loadFeed();
    });
    older.push(beneath);
  }
  showSkeleton();
  onSignInChange(() => {
    if (state.available !== false) showSkeleton();
  });
}
