/** Invites friends to a shared list. */
import { page } from '../../core/page';
import { t, tf } from '../../core/text';
import { html } from '../../ui/markup/markup';
import { friendsData, loadFriends } from '../friends-data/friends-data';
import { avatar } from '../profiles/avatar';
import type { ListData } from './list-data';
import { openListDialog } from './list-dialogs';

export async function openInvite(list: ListData): Promise<void> {
  if (!friendsData()) await loadFriends();
  const friends = friendsData()?.friends ?? [];
  const taken = new Set([...list.members, ...(list.info?.invited ?? [])].map(({ id }) => id));
  const rows = friends.map(({ id, name, avatar: picture, online }) => {
    const isTaken = taken.has(id);
    return html`<label class="option">
      ${avatar(name, 36, online, picture)}<span class="row-text"><b class="row-title no-i18n">${name}</b>${isTaken && html`<span class="row-sub">${t('schon dabei')}</span>`}</span>
      <input type="checkbox" class="check" value="${id}" ${isTaken && html`checked disabled`} />
    </label>`;
  });
  const nobody = html`<p>${t('Du hast noch keine Freunde in Kavoron – füg welche über deinen Freundescode hinzu.')}</p>`;

  const { box, close } = openListDialog(
    t('Freunde einladen'),
    html`${rows.length > 0 ? html`<div class="gp-choice">${rows}</div>` : nobody}
      <div class="modal-actions">
        <button type="button" class="btn secondary" data-click="close">${t('Abbrechen')}</button>
        <button type="button" class="btn" data-click="invite">${t('Einladen')}</button>
      </div>`,
    {
      invite() {
        const ticked = box.querySelectorAll<HTMLInputElement>('input:checked:not(:disabled)');
        const ids = Array.from(ticked, ({ value }) => Number(value));
        close();
        if (ids.length > 0) void invite(list, ids);
      },
    },
  );
}

async function invite(list: ListData, ids: readonly number[]): Promise<void> {
  const reply = await list.change<{ invited: number }>('invite', { user_ids: ids });
  if (reply.ok) page.showToast(tf('{0} eingeladen', reply.invited ?? 0));
}
