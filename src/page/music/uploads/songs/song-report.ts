/** Takes a song offline: the owner deletes it, others report it. */
import { page } from '../../../core/page';
import { route } from '../../../core/request';
import { isolated, t } from '../../../core/text';
import type { UploadRecord } from '../../../facades/music';
import { once } from '../../../ui/markup/actions';
import { html } from '../../../ui/markup/markup';
import { textArea, written } from '../sending/form-parts';
import { openDialog } from '../sending/upload-dialog-frame';
import { tellUploadsChange } from '../upload-changes';
import { stopUpload } from '../upload-playback';
import { askUploads } from '../upload-requests';

/** Songs that are being deleted, or are gone already: a slow server's lists go on showing them for seconds. */
const leaving = new Set<UploadRecord['id']>();

export async function deleteSong(song: UploadRecord): Promise<void> {
  if (leaving.has(song.id)) return;
  const agreed = await page.showConfirm(
    t(
      'Der Song verschwindet für alle von der Startseite. Kopien, die andere schon in ihrer Bibliothek haben, bleiben.',
    ),
    t('„%s“ löschen?').replace('%s', () => isolated(song.title)),
  );
  if (!agreed) return;
  leaving.add(song.id);
  const { ok, error } = await askUploads(route`/api/uploads/${song.id}/delete`, { json: {} });
  page.showToast(t(ok ? 'Gelöscht' : (error ?? 'Fehler')));
  if (ok) stopUpload(song);
  else leaving.delete(song.id);
  // Without an answer it may be gone all the same.
  tellUploadsChange();
}

const REASONS = {
  copyright: 'Das ist nicht der eigene Song (fremde Musik)',
  inappropriate: 'Anstößiger oder verletzender Inhalt',
  spam: 'Spam, Werbung oder Störgeräusch',
  other: 'Etwas anderes',
};

export async function reportSong({ id, artist, title }: UploadRecord): Promise<void> {
  const dialog = await openDialog();
  if (!dialog) return;

  async function send(): Promise<void> {
    const reason = form.querySelector<HTMLInputElement>('[name="reason"]:checked')?.value;
    const json = { reason, note: written(form, 'note') };
    const { ok, error } = await askUploads(route`/api/uploads/${id}/report`, { json });
    await dialog?.close();
    page.showToast(t(ok ? 'Danke – wir schauen es uns an' : (error ?? 'Fehler')));
  }

  // Where only the question mark is left of it, that follows the name at once.
  const end = t('nicht?');
  const form = dialog.show({
    title: t('Song melden'),
    focus: '[name="reason"]',
    content: html`
      <p class="hint">${t('Was stimmt mit')} <b class="no-i18n">„${isolated([artist, title].filter(Boolean).join(' – '))}“</b>${end.length > 1 && ' '}${end}</p>
      <div role="radiogroup" aria-label="${t('Grund')}">${Object.entries(REASONS).map(
        ([reason, label], index) =>
          html`<label class="option"><input type="radio" class="check" name="reason" value="${reason}" ${index === 0 && html`checked`} /><span>${t(label)}</span></label>`,
      )}</div>
      ${textArea({ name: 'note', label: 'Hinweis (optional)', placeholder: 'z. B. Original von …' })}
      <p class="hint">${t('Nach mehreren Meldungen wird der Song ausgeblendet, bis ein Admin ihn prüft.')}</p>
      <footer><button type="button" class="btn secondary" data-click="cancel">${t('Abbrechen')}</button>
        <button type="button" class="btn danger" data-click="send">${t('Melden')}</button></footer>`,
    actions: { cancel: () => void dialog.close(), send: (call) => void once(call, send) },
  });
}
