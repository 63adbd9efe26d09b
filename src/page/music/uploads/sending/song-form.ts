/** The form for a single song. */
import { t } from '../../../core/text';
import { noteIcon } from '../../../ui/markup/icons';
import { create, html, type Markup } from '../../../ui/markup/markup';
import { songFromFileName } from '../audio-files';
import { ownAlbums } from '../own-albums';
import { formatSize, kindLabel, uploadCover } from '../upload-display';
import { chooseCover, coverTile, fillTile, LARGEST_COVER } from './cover-tile';
import {
  complain,
  defaultArtist,
  genreChips,
  isTicked,
  libraryBox,
  messageLine,
  pickGenre,
  rightsBox,
  textArea,
  textField,
  written,
} from './form-parts';
import { publishSong } from './publish-song';
import type { SongFields } from './send-song';
import { genresOnOffer } from './upload-info';
import type { Upload } from './upload-run';

const hasAlbums = () => ownAlbums().length > 0;

const albumChoice = (): Markup =>
  html`<label class="ud-field"><span class="label">${t('Zu einem Album hinzufügen (optional)')}</span>
    <select class="field" name="album"><option value="">${t('Kein Album – Einzelsong')}</option>${ownAlbums().map(
      ({ id, title, kind }) =>
        html`<option class="no-i18n" value="${id}">${title} (${kindLabel(kind)})</option>`,
    )}</select></label>`;

/** Where the song goes in the chosen album: behind those that are there. */
function placeIn(album_id: string): Pick<SongFields, 'album_id' | 'track_no'> | undefined {
  if (!album_id) return undefined;
  const album = ownAlbums().find(({ id }) => id === album_id);
  return { album_id, track_no: String((album?.track_ids.length ?? 0) + 1) };
}

export function showSongForm(upload: Upload, file: File): void {
  const { dialog } = upload;
  const guessed = songFromFileName(file.name);
  const artist = guessed.artist || defaultArtist();

  function takeCover(picture: File): void {
    upload.cover = picture;
    fillTile(form, picture, dialog.open);
  }

  function send(): void {
    const title = written(form, 'title');
    if (!title) complain(form, 'Gib dem Song einen Titel', 'title');
    else if (!isTicked(form, 'rights')) {
      complain(form, 'Bitte bestätige, dass es dein eigener Song ist', 'rights');
    } else void publishSong(upload, file, fieldsOf(title), () => showSongForm(upload, file));
  }
  const fieldsOf = (title: string): SongFields => ({
    title,
    artist: written(form, 'artist'),
    genre: upload.genre,
    description: written(form, 'description'),
    rights: '1',
    library: isTicked(form, 'library') ? '1' : '0',
    ...placeIn(written(form, 'album')),
  });

  const form = dialog.show({
    title: t('Eigenen Song hochladen'),
    focus: `[name="${artist ? 'title' : 'artist'}"]`,
    content: html`
      <div class="ud-file">${noteIcon}<span class="cut no-i18n">${file.name}</span><span class="hint">${formatSize(file.size)}</span>
        <button type="button" class="btn small secondary" data-click="other">${t('Andere Datei')}</button></div>
      <div class="ud-head">${coverTile(uploadCover(guessed.title), 'Cover (optional)')}<div class="ud-fields">
        ${textField({ name: 'title', label: 'Songtitel', value: guessed.title })}
        ${textField({ name: 'artist', label: 'Interpret', value: artist, placeholder: 'Dein Künstlername' })}</div></div>
      ${genreChips(genresOnOffer(), upload.genre)}
      ${textArea({
        name: 'description',
        label: 'Beschreibung (optional)',
        placeholder: 'Worum geht es in dem Song? Wer hat mitgemacht?',
      })}
      ${hasAlbums() && albumChoice()}
      ${libraryBox()}
      ${rightsBox(
        'Das ist mein eigener Song',
        'Ich habe ihn selbst gemacht oder darf ihn veröffentlichen. Fremde Songs (z. B. aus den Charts) werden gelöscht und können zur Sperre führen.',
      )}
      <footer>${messageLine}<span class="hint">${t('Erscheint sofort für alle auf der Startseite.')}</span>
        <button type="button" class="btn secondary" data-click="cancel">${t('Abbrechen')}</button>
        <button type="button" class="btn" data-click="send">${t('Hochladen')}</button></footer>`,
    actions: {
      other: upload.chooseAgain,
      cover: () => chooseCover(takeCover, LARGEST_COVER),
      genre(call) {
        upload.genre = pickGenre(call);
      },
      cancel: () => void dialog.close(),
      send,
    },
  });
  if (upload.cover) takeCover(upload.cover);
  void upload.albums.then(() => {
    if (!hasAlbums() || form.querySelector('[name="album"]')) return;
    form.querySelector('[name="library"]')?.parentElement?.before(create(albumChoice()));
  });
}
