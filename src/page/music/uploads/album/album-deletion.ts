/** Deletes an album, with its songs or without them. */
import { page } from '../../../core/page';
import { route } from '../../../core/request';
import { isolated, t } from '../../../core/text';
import { once } from '../../../ui/markup/actions';
import { html } from '../../../ui/markup/markup';
import { openDialog } from '../sending/upload-dialog-frame';
import { tellUploadsChange } from '../upload-changes';
import type { UploadAlbumRecord } from '../upload-records';
import { askUploads } from '../upload-requests';

export async function deleteAlbum({ id, title }: UploadAlbumRecord): Promise<void> {
  const dialog = await openDialog();
  if (!dialog) return;

  async function send(songs: boolean): Promise<void> {
    const { ok, error } = await askUploads(route`/api/albums/${id}/delete`, { json: { songs } });
    await dialog?.close();
    page.showToast(t(ok ? 'Gelöscht' : (error ?? 'Fehler')));
    tellUploadsChange();
  }

  dialog.show({
    title: t('Album löschen?'),
    content: html`
      <p><b class="no-i18n">„${isolated(title)}“</b> – ${t('Sollen die Songs als Einzelsongs online bleiben oder mit gelöscht werden?')}</p>
      <footer><button type="button" class="btn secondary" data-click="cancel">${t('Abbrechen')}</button>
        <button type="button" class="btn secondary" data-click="dissolve">${t('Nur Album auflösen')}</button>
        <button type="button" class="btn danger" data-click="all">${t('Album + Songs löschen')}</button></footer>`,
    actions: {
      cancel: () => void dialog.close(),
      dissolve: (call) => void once(call, () => send(false)),
      all: (call) => void once(call, () => send(true)),
    },
  });
}
