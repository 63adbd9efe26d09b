/** Changes what an uploaded song says of itself, and its cover. */
import { page } from '../../../core/page';
import { route } from '../../../core/request';
import { t } from '../../../core/text';
import type { UploadRecord } from '../../../facades/music';
import { once } from '../../../ui/markup/actions';
import { html } from '../../../ui/markup/markup';
import { COVER_LOST, chooseCover, coverTile, fillTile } from '../sending/cover-tile';
import {
  complain,
  genreChips,
  messageLine,
  pickGenre,
  textArea,
  textField,
  written,
} from '../sending/form-parts';
import { openDialog } from '../sending/upload-dialog-frame';
import { genresOnOffer } from '../sending/upload-info';
import { tellUploadsChange } from '../upload-changes';
import { uploadCover } from '../upload-display';
import { askUploads, sendCover, songCover } from '../upload-requests';

export async function editSong(song: UploadRecord): Promise<void> {
  const dialog = await openDialog();
  if (!dialog) return;
  const { id, title, artist, description } = song;
  let genre = song.genre;
  let cover: File | undefined;

  async function save(): Promise<void> {
    const problem = await send();
    if (problem !== undefined) return complain(form, problem);
    page.showToast(t('Gespeichert'));
    await dialog?.close();
  }
  /** Answers what hasn't been saved. */
  async function send(): Promise<string | undefined> {
    const [newTitle, newArtist] = [written(form, 'title'), written(form, 'artist')];
    const json = { title: newTitle, artist: newArtist, genre, description: written(form, 'description') };
    const { ok, error = 'Fehler' } = await askUploads(route`/api/uploads/${id}/edit`, { json });
    if (!ok) return error;
    const reply = cover && (await sendCover(route`/api/uploads/${id}/cover`, cover));
    tellUploadsChange();
    return !reply || reply.ok ? undefined : (reply.error ?? COVER_LOST);
  }

  const form = dialog.show({
    title: t('Song bearbeiten'),
    focus: '[name="title"]',
    content: html`
      <div class="ud-head">${coverTile(uploadCover(id, songCover(song)), 'Cover ändern')}<div class="ud-fields">
        ${textField({ name: 'title', label: 'Songtitel', value: title })}
        ${textField({ name: 'artist', label: 'Interpret', value: artist })}</div></div>
      ${genreChips(genresOnOffer(), genre)}
      ${textArea({ name: 'description', label: 'Beschreibung (optional)', value: description })}
      <footer>${messageLine}<button type="button" class="btn secondary" data-click="cancel">${t('Abbrechen')}</button>
        <button type="button" class="btn" data-click="save">${t('Speichern')}</button></footer>`,
    actions: {
      cover: () =>
        chooseCover((picture) => {
          cover = picture;
          fillTile(form, picture, dialog.open);
        }),
      genre(call) {
        genre = pickGenre(call);
      },
      cancel: () => void dialog.close(),
      save: (call) => void once(call, save),
    },
  });
}
