/** The designs that users keep on the server and share with each other. */
import { page } from '../../core/page';
import { type Reply, route, serverModule } from '../../core/request';
import { perUser } from '../../core/session';
import { t } from '../../core/text';
import { createTurns } from '../../core/turns';
import type { ThemeDraft } from '../../facades/designs';
import { normalizeDesign } from '../design-record/theme-draft';

export interface SharedDesign {
  id: number | string;
  name: string;
  /** Anybody may have made it: only to be used once it is normalized. */
  data: unknown;
  /** Of the user's own designs. */
  is_public?: boolean;
  mine?: boolean;
  /** Of those of the community. */
  author?: string;
  uses?: number;
  liked?: boolean;
  likes?: number;
}

interface DesignList {
  themes: SharedDesign[];
}

const UNREACHABLE = 'Community-Designs konnten nicht geladen werden – Server erreichbar?';
const ask = serverModule('kavoron_themes', {
  offline: UNREACHABLE,
  unreadable: UNREACHABLE,
  missing: UNREACHABLE,
});

export const sharedDesigns = perUser(() => ({
  community: [] as readonly SharedDesign[],
  mine: [] as readonly SharedDesign[],
  loading: false,
  /** Why the community's designs can't be shown. */
  problem: '',
  /** Why the user's own can't be; null until that is known. */
  mineProblem: null as string | null,
}));

/** Which designs of the community are asked for. */
export const wish = { sort: 'popular' as 'popular' | 'new', query: '' };

let tell = () => {};
/** Calls back when there is something else to show. */
export function onSharedDesigns(listener: () => void): void {
  tell = listener;
}

/** Entries without a name are nobody's design. */
const entriesOf = ({ themes }: Reply<DesignList>): SharedDesign[] =>
  Array.isArray(themes) ? themes.filter((entry) => typeof entry?.name === 'string') : [];

const turn = createTurns();

export async function loadCommunity(): Promise<void> {
  const held = sharedDesigns();
  const isNewest = turn();
  held.loading = true;
  tell();
  const query = encodeURIComponent(wish.query.trim());
  const reply = await ask<DesignList>(`/api/themes/community?sort=${wish.sort}&q=${query}`);
  if (!isNewest()) return;
  held.loading = false;
  held.problem = reply.ok ? '' : reply.error || 'Fehler';
  if (reply.ok) held.community = entriesOf(reply);
  tell();
}

export async function loadMine(): Promise<void> {
  const held = sharedDesigns();
  const reply = await ask<DesignList>('/api/themes/mine');
  if (reply.ok) held.mine = entriesOf(reply);
  held.mineProblem = reply.ok ? '' : failureOf(reply);
  tell();
}

/** Keeps a design on the server, for everybody or for the user alone. */
export async function saveDesign(
  name: string,
  description: string,
  isPublic: boolean,
  data: ThemeDraft,
): Promise<Reply> {
  const held = sharedDesigns();
  const former = new Set(held.mine.map(({ id }) => id));
  const reply = await ask('/api/themes', { json: { name, description, public: isPublic, data } });
  if (!reply.ok && !reply.unanswered) return reply;
  await loadMine();
  // When only the answer got lost, who tries again would have it twice.
  const text = JSON.stringify(data);
  const isKept = held.mine.some(
    ({ id, name: keptName, data: kept }) =>
      !former.has(id) && keptName === name && JSON.stringify(normalizeDesign(kept)) === text,
  );
  return isKept ? { ok: true } : reply;
}

const failureOf = ({ unanswered, error }: Reply): string =>
  unanswered ? t('Server nicht erreichbar') : (error ?? t('Fehler'));

/** Asks for a change of a design, and tells the user when it fails. */
async function change(path: string, json: object): Promise<Reply<{ liked: boolean; likes: number }>> {
  const reply = await ask<{ liked: boolean; likes: number }>(path, { json });
  if (!reply.ok) page.showToast(failureOf(reply));
  return reply;
}

/** The server knows whether that means a like or the end of one. */
export async function likeDesign({ id }: SharedDesign): Promise<void> {
  const held = sharedDesigns();
  const { ok, liked = false, likes = 0 } = await change(route`/api/themes/${id}/like`, {});
  if (!ok) return;
  const update = (entry: SharedDesign) => (entry.id === id ? { ...entry, liked, likes } : entry);
  held.community = held.community.map(update);
  held.mine = held.mine.map(update);
  tell();
}

export async function setPublic({ id }: SharedDesign, isPublic: boolean): Promise<void> {
  await change(route`/api/themes/${id}/update`, { public: isPublic });
  await loadMine();
}

export async function removeDesign({ id }: SharedDesign): Promise<void> {
  const held = sharedDesigns();
  const { ok } = await change(route`/api/themes/${id}/delete`, {});
  const isOther = (entry: SharedDesign) => entry.id !== id;
  if (ok) held.mine = held.mine.filter(isOther);
  // Without an answer it may be gone all the same.
  else await loadMine();
  if (held.mine.every(isOther)) held.community = held.community.filter(isOther);
  tell();
}

/** For the ranking; nobody waits for it. */
export function countUse({ id }: SharedDesign): void {
  void ask(route`/api/themes/${id}/use`, { json: {} });
}
