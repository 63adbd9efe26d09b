/** The form for several files, which become an album, an EP or a single. */
import { t } from '../../../core/text';
import { type ActionCall, isSecondClick, once } from '../../../ui/markup/actions';
import { closeIcon, discIcon } from '../../../ui/markup/icons';
import { html, type Markup, render } from '../../../ui/markup/markup';
import { countSongs, formatSize, uploadCover } from '../upload-display';
import { albumFromFiles, commonArtist, type SongFile } from './album-files';
import { chooseCover, coverTile, fillTile, LARGEST_COVER } from './cover-tile';
import {
  albumFields,
  complain,
  defaultArtist,
  genreChips,
  isTicked,
  libraryBox,
  messageLine,
  pickGenre,
  rightsBox,
  textArea,
  writtenAlbum,
} from './form-parts';
import { publishAlbum } from './publish-album';
import { moveActions, moveButtons, rowsOf } from './song-rows';
import { genresOnOffer } from './upload-info';
import type { Upload } from './upload-run';

/** With more songs it is an album. */
const MOST_OF_EP = 6;

const songRow = ({ file, title }: SongFile, index: number): Markup =>
  html`<div class="ud-song" data-song="${index}"><span class="row-number"></span>
    <span class="row-text"><input class="field" name="song" value="${title}" maxlength="80" autocomplete="off" aria-label="${t('Songtitel')}" />
      <span class="row-sub no-i18n" title="${file.name}">${file.name} · ${formatSize(file.size)}</span></span>
    ${moveButtons()}<button type="button" class="icon-btn small" data-click="remove" title="${t('Entfernen')}">${closeIcon}</button></div>`;

function sumMarkup(songs: readonly SongFile[]): Markup {
  const bytes = songs.reduce((sum, { file }) => sum + file.size, 0);
  return html`${countSongs(songs.length)} <span class="hint">${formatSize(bytes)}</span>`;
}

export function showAlbumForm(upload: Upload, files: readonly File[]): void {
  const { dialog } = upload;
  const songs = albumFromFiles(files);
  upload.cover = undefined;
  upload.genre = '';

  function remove(call: ActionCall): void {
    const row = call.element.closest('.ud-song');
    if (!row || isSecondClick(call) || rowsOf(form).length === 1) return;
    const neighbour = row.nextElementSibling ?? row.previousElementSibling;
    row.remove();
    neighbour?.querySelector<HTMLElement>('[data-click="remove"]')?.focus({ preventScroll: true });
    render(form.querySelector('.ud-sum') ?? form, sumMarkup(listed()));
  }

  /** The songs as the list shows them now. */
  const listed = (): SongFile[] =>
    rowsOf(form).flatMap((row) => {
      const song = songs[Number(row.dataset['song'])];
      return song ? { ...song, title: row.querySelector('input')?.value.trim() ?? '' } : [];
    });

  async function send(): Promise<void> {
    const album = writtenAlbum(form);
    const chosen = listed();
    const untitled = rowsOf(form)[chosen.findIndex(({ title }) => !title)];
    if (!album.title) return complain(form, 'Gib dem Album einen Namen', 'title');
    if (untitled) {
      complain(form, 'Jeder Song braucht einen Titel');
      untitled.querySelector('input')?.focus();
      return;
    }
    if (!isTicked(form, 'rights')) {
      return complain(form, 'Bitte bestätige, dass es deine eigenen Songs sind', 'rights');
    }
    const problem = await publishAlbum(upload, album, chosen, isTicked(form, 'library'));
    if (problem) complain(form, problem);
  }

  const form = dialog.show({
    title: t('Album oder EP hochladen'),
    isWide: true,
    focus: '[name="title"]',
    content: html`
      <div class="ud-file">${discIcon}<span class="ud-sum">${sumMarkup(songs)}</span>
        <button type="button" class="btn small secondary" data-click="other">${t('Andere Dateien')}</button></div>
      <div class="ud-head">${coverTile(uploadCover(''), 'Album-Cover')}${albumFields({
        title: '',
        artist: commonArtist(songs) ?? defaultArtist(),
        year: new Date().getFullYear(),
        kind: songs.length > MOST_OF_EP ? 'album' : 'ep',
      })}</div>
      <div class="ud-field"><span class="label">${t('Titel & Reihenfolge')}</span><div class="ud-songs">${songs.map(songRow)}</div></div>
      ${genreChips(genresOnOffer(), '')}
      ${textArea({
        name: 'description',
        label: 'Beschreibung (optional)',
        longest: 500,
        placeholder: 'Worum geht es auf dem Album? Wer hat mitgemacht?',
      })}
      ${libraryBox()}
      ${rightsBox(
        'Das sind meine eigenen Songs',
        'Ich habe sie selbst gemacht oder darf sie veröffentlichen. Fremde Songs (z. B. aus den Charts) werden gelöscht und können zur Sperre führen.',
      )}
      <footer>${messageLine}<span class="hint">${t('Erscheint sofort für alle auf der Startseite.')}</span>
        <button type="button" class="btn secondary" data-click="cancel">${t('Abbrechen')}</button>
        <button type="button" class="btn" data-click="send">${t('Album hochladen')}</button></footer>`,
    actions: {
      ...moveActions,
      remove,
      other: upload.chooseAgain,
      cover: () =>
        chooseCover((picture) => {
          upload.cover = picture;
          fillTile(form, picture, dialog.open);
        }, LARGEST_COVER),
      genre(call) {
        upload.genre = pickGenre(call);
      },
      cancel: () => void dialog.close(),
      send: (call) => void once(call, send),
    },
  });
}
