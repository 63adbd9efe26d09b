/** The shared lists in the start view of the jams: invitations, the lists, and the way to the year's review. */
import { assign } from '../../../shared/assign';
import { page } from '../../core/page';
import { route } from '../../core/request';
import { authToken, perUser } from '../../core/session';
import { t, tf } from '../../core/text';
import { createReading } from '../../core/turns';
import { listOf, withList } from '../../server/replies';
import { type ActionCall, handleActions, isSecondClick, once } from '../../ui/markup/actions';
import { chevronRightIcon, giftIcon, mailIcon, plusIcon } from '../../ui/markup/icons';
import { create, html, type Markup } from '../../ui/markup/markup';
import { redrawParts } from '../../ui/markup/redraw';
import { askName } from './list-dialogs';
import { askLists, complain, problemOf } from './list-requests';
import { openList } from './open-list';
import type { SharedListInvite, SharedListSummary, SharedListsReply } from './shared-list-records';

const held = perUser(() => ({
  lists: undefined as readonly SharedListSummary[] | undefined,
  invites: [] as readonly SharedListInvite[],
  problem: '',
}));

let block: HTMLElement | undefined;

const review = (): Markup => html`<button type="button" class="gp-review" data-click="review">
  <span class="gp-emoji">${giftIcon}</span>
  <span class="row-text"><b class="row-title">${tf('Dein Kavoron {0}', String(new Date().getFullYear()))}</b>
    <span class="row-sub">${t('Top-Songs, Hörminuten, dein Hör-Typ – zum Durchwischen und Teilen')}</span></span>${chevronRightIcon}
</button>`;

const invitation = ({
  list_id: id,
  name,
  by,
}: SharedListInvite): Markup => html`<section class="card gp-invite">
  <span class="gp-emoji">${mailIcon}</span>
  <div class="row-text"><b class="row-title no-i18n">${name}</b>
    <span class="row-sub">${tf('{0} lädt dich zu einer gemeinsamen Playlist ein', by)}</span></div>
  <button type="button" class="btn quiet small" data-click="decline ${id}">${t('Ablehnen')}</button>
  <button type="button" class="btn small" data-click="accept ${id}">${t('Annehmen')}</button>
</section>`;

const listRow = ({ id, name, track_count: count, members, party_live: isLive }: SharedListSummary): Markup =>
  html`<button type="button" class="row" data-click="open ${id}">
    <span class="gp-emoji">${isLive ? '🎉' : '🎶'}</span>
    <span class="row-text"><b class="row-title no-i18n">${name}</b>
      <span class="row-sub">${tf('{0} Songs · {1} Mitglieder', count, members?.length ?? 0)}</span></span>
    ${isLive && html`<span class="badge gp-live"><i></i>${t('Party läuft')}</span>`}${chevronRightIcon}
  </button>`;

function listsCard(): Markup {
  const { lists, problem } = held();
  const nothing = t('Noch keine – leg eine an und lade Freunde ein.');
  return html`<section class="card gp-lists">
    <header><div class="row-text"><h3>${t('Gemeinsame Playlists')}</h3>
      <p class="hint">${t('Mit Freunden Songs sammeln und abstimmen – oder gleich eine Listening-Party starten.')}</p></div>
      <button type="button" class="btn small" data-click="create">${plusIcon}${t('Neu')}</button></header>
    ${problem ? html`<p class="hint error">${problem}</p>` : lists?.length ? html`${lists.map(listRow)}` : html`<p class="hint">${nothing}</p>`}
  </section>`;
}

function draw(): void {
  if (block)
    redrawParts(block, () => [
      page.showYearReview !== undefined && review(),
      ...held().invites.map(invitation),
      listsCard(),
    ]);
}

/** What the former user saw is nobody else's business. */
export function dropHomeBlock(): void {
  block?.remove();
  block = undefined;
}

const readLists = createReading(
  () =>
    withList(askLists<SharedListsReply>('/api/gp'), 'lists', {
      id: 'number',
      name: 'string',
      members: 'object',
      track_count: 'number',
    }),
  ({ lists, invites }) =>
    assign(held(), {
      lists,
      invites: listOf(invites, { list_id: 'number', name: 'string', by: 'string' }),
    }),
);

export async function loadHomeBlock(): Promise<void> {
  const start = document.getElementById('jamStartView');
  if (!start || !authToken()) return;
  if (!block) {
    block = create(html`<div class="gp-home" id="gpHome"></div>`);
    handleActions(block, actions);
  }
  // What the server answers late stands below the ways into a jam, so that nothing moves under the hand.
  const above = start.querySelector('.vw-friends');
  if (!block.isConnected) start.insertBefore(block, above?.nextSibling ?? null);
  const mine = held();
  const reply = await readLists();
  if (mine !== held()) return;
  mine.problem = reply.ok ? '' : problemOf(reply);
  draw();
}

const actions = {
  review: () => page.showYearReview?.(new Date().getFullYear()),
  open: ({ index }: ActionCall) => openList(index),
  create: (call: ActionCall) => void createList(call),
  accept: (call: ActionCall) => answer(call, 'accept'),
  decline: (call: ActionCall) => answer(call, 'decline'),
};

async function createList(call: ActionCall): Promise<void> {
  const name = await askName(t('Neue gemeinsame Playlist'));
  if (!name) return;
  await once(call, async () => {
    const reply = await askLists<{ list: { id: number } }>('/api/gp', { json: { name } });
    if (!reply.ok || !reply.list) complain(reply);
    // Without an answer it may have been made all the same.
    await loadHomeBlock();
    if (reply.ok && reply.list) openList(reply.list.id, true);
  });
}

/** The next invitation may lie there by the second half of a double click. */
function answer(call: ActionCall, how: 'accept' | 'decline'): void {
  const id = call.index;
  if (isSecondClick(call)) return;
  void once(call, async () => {
    const reply = await askLists(route`/api/gp/invites/${id}/${how}`, { json: {} });
    if (!reply.ok) complain(reply);
    await loadHomeBlock();
    if (reply.ok && how === 'accept') openList(id);
  });
}
