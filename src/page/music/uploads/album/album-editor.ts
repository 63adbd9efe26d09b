/** Makes an album of songs that the user has uploaded, or changes one. */
import { page } from '../../../core/page';
import { route } from '../../../core/request';
import { joinFacts, t } from '../../../core/text';
import { createTurns } from '../../../core/turns';
import type { UploadRecord } from '../../../facades/music';
import { once } from '../../../ui/markup/actions';
import { trashIcon } from '../../../ui/markup/icons';
import { html, type Markup } from '../../../ui/markup/markup';
import { loadOwnSongs } from '../own-songs';
import { COVER_LOST, chooseCover, coverTile, fillTile } from '../sending/cover-tile';
import {
  albumFields,
  complain,
  defaultArtist,
  messageLine,
  textArea,
  writtenAlbum,
} from '../sending/form-parts';
import { makeAlbum } from '../sending/make-album';
import { moveActions, moveButtons, rowsOf } from '../sending/song-rows';
import { openDialog } from '../sending/upload-dialog-frame';
import { tellUploadsChange } from '../upload-changes';
import { uploadCover } from '../upload-display';
import type { UploadAlbumRecord } from '../upload-records';
import { albumCover, askUploads, sendCover } from '../upload-requests';
import { deleteAlbum } from './album-deletion';
import { albumOrder } from './album-order';

const canBeOffered = ({ status }: UploadRecord) => status === 'public' || status === 'hidden';

function songRow(song: UploadRecord, isChosen: boolean, albumId: string | undefined): Markup {
  const { id, title, artist, album } = song;
  const elsewhere = album && album.id !== albumId && `💿 ${album.title}`;
  return html`<label class="ud-song" data-song="${id}"><input type="checkbox" class="check" ${isChosen && html`checked`} />
    <span class="row-number"></span>
    <span class="row-text no-i18n"><span class="row-title">${title}</span><span class="row-sub">${joinFacts(artist, elsewhere)}</span></span>
    ${moveButtons()}</label>`;
}

const noSongs = (): Markup =>
  html`<p class="hint">${t('Noch keine eigenen Songs. Lade deinen ersten hoch – MP3, WAV, FLAC und mehr.')}</p>`;

/** What the album and the songs are by now: lists that have been shown for a while may lack the newest ones. */
async function readAfresh(album: UploadAlbumRecord | undefined) {
  const [own, fresh] = await Promise.all([
    loadOwnSongs(),
    album && askUploads<{ album: UploadAlbumRecord }>(route`/api/albums/${album.id}`),
  ]);
  const error = [own, fresh].find((reply) => reply && !reply.ok)?.error;
  const ids = fresh?.album?.tracks?.map(({ id }) => id) ?? fresh?.album?.track_ids ?? [];
  const isReady = own.ok && (!album || fresh?.album !== undefined);
  return { isReady, error, album: fresh?.album, ids, songs: own.items.filter(canBeOffered) };
}

const turn = createTurns();

export async function editAlbum(known?: UploadAlbumRecord): Promise<void> {
  const isCurrent = turn();
  const { isReady, error, album, ids, songs } = await readAfresh(known);
  // A second press must not replace a form that is being filled in.
  if (!isCurrent()) return;
  if (!isReady) {
    page.showToast(t(error ?? 'Server nicht erreichbar'));
    return;
  }
  const dialog = await openDialog();
  if (!dialog) return;
  let cover: File | undefined;
  /** A new album has one once it has been made, whatever goes wrong after that. */
  let albumId = album?.id;

  const inAlbum = ids.flatMap((id) => songs.find((song) => song.id === id) ?? []);
  const others = songs.filter(({ id }) => !ids.includes(id));
  const offered = songs.map(({ id }) => id);

  /** Answers what hasn't been saved. */
  async function send(): Promise<string | undefined> {
    const written = writtenAlbum(form);
    const chosen = rowsOf(form).filter((row) => row.querySelector('input')?.checked);
    const tracks = albumOrder(
      chosen.map((row) => row.dataset['song'] ?? ''),
      ids,
      offered,
    );
    if (albumId === undefined) {
      const { ok, id, error } = await makeAlbum({ ...written, tracks });
      if (!ok || !id) return error ?? 'Fehler';
      albumId = id;
    } else {
      const edited = await askUploads(route`/api/albums/${albumId}/edit`, { json: written });
      if (!edited.ok) return edited.error ?? 'Fehler';
      const sorted = await askUploads(route`/api/albums/${albumId}/tracks`, { json: { ids: tracks } });
      if (!sorted.ok) return sorted.error ?? 'Die Songs wurden nicht gespeichert';
    }
    const reply = cover && (await sendCover(route`/api/albums/${albumId}/cover`, cover));
    return !reply || reply.ok ? undefined : (reply.error ?? COVER_LOST);
  }

  async function save(): Promise<void> {
    if (!writtenAlbum(form).title) return complain(form, 'Gib dem Album einen Namen', 'title');
    const problem = await send();
    // Part of it may have been saved all the same.
    tellUploadsChange();
    if (problem !== undefined) return complain(form, problem);
    page.showToast(t('Gespeichert'));
    await dialog?.close();
  }

  const form = dialog.show({
    title: t(album ? 'Album bearbeiten' : 'Neues Album'),
    isWide: true,
    focus: '[name="title"]',
    content: html`
      <div class="ud-head">${coverTile(
        uploadCover(album?.id ?? 'neu', album && albumCover({ ...album, v: Date.now() })),
        album?.cover ? 'Cover ändern' : 'Album-Cover',
      )}${albumFields({
        title: album?.title ?? '',
        artist: album?.artist ?? defaultArtist(),
        year: album?.year || new Date().getFullYear(),
        kind: album?.kind ?? 'album',
      })}</div>
      <div class="ud-field"><span class="label">${t('Songs im Album')} <span class="hint">– ${t('anhaken und mit ▲▼ sortieren')}</span></span>
        ${
          songs.length > 0
            ? html`<div class="ud-songs">${[...inAlbum, ...others].map((song) => songRow(song, ids.includes(song.id), album?.id))}</div>`
            : noSongs()
        }</div>
      ${textArea({ name: 'description', label: 'Beschreibung (optional)', longest: 500, value: album?.description })}
      <footer>${messageLine}${
        album &&
        html`<button type="button" class="btn danger" data-click="delete">${trashIcon}${t('Album löschen')}</button>`
      }<span></span>
        <button type="button" class="btn secondary" data-click="cancel">${t('Abbrechen')}</button>
        <button type="button" class="btn" data-click="save">${t('Speichern')}</button></footer>`,
    actions: {
      ...moveActions,
      cover: () =>
        chooseCover((picture) => {
          cover = picture;
          fillTile(form, picture, dialog.open);
        }),
      delete: () => album && void deleteAlbum(album),
      cancel: () => void dialog.close(),
      save: (call) => void once(call, save),
    },
  });
}
