/** The menu of a shared list: who takes part, its name, and the ways out of it. */
import { page } from '../../core/page';
import { route } from '../../core/request';
import { isolated, t } from '../../core/text';
import { html } from '../../ui/markup/markup';
import type { ListData } from './list-data';
import { askName, openListDialog } from './list-dialogs';
import { askLists, complain } from './list-requests';
import { currentRun, stopAll } from './shared-player';

/** `onGone` hears that the list is no longer the user's. */
export function openListMenu(list: ListData, onGone: () => void): void {
  const { info } = list;
  if (!info) return;
  const isOwner = info.is_owner;
  const { close } = openListDialog(
    info.name,
    html`<p>${t('Mitglieder')}: <span class="no-i18n">${list.members.map(({ name }) => isolated(name)).join(', ')}</span></p>
      <div class="gp-menu">
        ${isOwner && html`<button type="button" class="btn secondary" data-click="rename">${t('Umbenennen')}</button>`}
        <button type="button" class="btn secondary" data-click="leave">${t('Playlist verlassen')}</button>
        ${isOwner && html`<button type="button" class="btn danger" data-click="delete">${t('Playlist löschen')}</button>`}
        <button type="button" class="btn quiet" data-click="close">${t('Schließen')}</button>
      </div>`,
    {
      rename() {
        close();
        void rename(list, info.name);
      },
      leave() {
        close();
        void part(list.id, 'leave', t('Playlist verlassen?'), onGone);
      },
      delete() {
        close();
        void part(list.id, 'delete', t('Playlist für alle löschen?'), onGone);
      },
    },
  );
}

async function rename(list: ListData, former: string): Promise<void> {
  const name = await askName(t('Umbenennen'), former);
  if (!name) return;
  await askLists(route`/api/gp/${list.id}/rename`, { json: { name } });
  await list.refresh();
}

async function part(
  id: number,
  how: 'leave' | 'delete',
  question: string,
  onGone: () => void,
): Promise<void> {
  if (!(await page.showConfirm(question))) return;
  if (currentRun()?.listId === id) stopAll();
  const reply = await askLists(route`/api/gp/${id}/${how}`, { json: {} });
  if (reply.ok) onGone();
  else complain(reply);
}
