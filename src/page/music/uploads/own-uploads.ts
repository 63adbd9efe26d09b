/** The section of the settings in which the user looks after the own songs and albums. */
import { state } from '../../core/page';
import { onSignInChange } from '../../core/session';
import { t } from '../../core/text';
import { createTurns } from '../../core/turns';
import type { UploadRecord } from '../../facades/music';
import { loadWhenShown } from '../../frame/settings/settings-pages';
import { addSection } from '../../frame/settings/settings-sections';
import { isSectionOn } from '../../frame/settings/shown-section';
import { waitingNote } from '../../ui/lists/waiting';
import { type ActionCall, handleActions, isSecondClick, once } from '../../ui/markup/actions';
import { uploadIcon } from '../../ui/markup/icons';
import { create, html } from '../../ui/markup/markup';
import { redrawParts } from '../../ui/markup/redraw';
import { loadOwnAlbums, ownAlbums } from './own-albums';
import { isProcessing, loadOwnSongs, ownUploads } from './own-songs';
import { albumsCard, songsCard, storageCard } from './own-uploads-cards';
import { onUploadsChange } from './upload-changes';
import { uploadDialogs } from './upload-dialogs';
import { playUploads } from './upload-playback';
import type { UploadAlbumRecord } from './upload-records';

const KEY = 'mysongs';
/** While the server converts a song. */
const PACE = 2500;

const box = create(html`<div class="uo-cards"></div>`);

/** Why there is no list. */
let problem: string | undefined;

/** What the rows show, by their indices: newer lists may have come since. */
let songs: readonly UploadRecord[] = [];
let albums: readonly UploadAlbumRecord[] = [];

function draw(): void {
  redrawParts(box, () => {
    const uploads = ownUploads();
    if (!uploads) return [html`<section class="card">${waitingNote(problem, t('Lädt …'))}</section>`];
    songs = uploads.items;
    albums = ownAlbums();
    return [storageCard(uploads), albumsCard(albums), songsCard(songs)];
  });
}

const turn = createTurns();

/** The section loads anew whenever it comes into sight. */
const loadIfSeen = () => void (isSectionOn(KEY) && load());

async function load(): Promise<void> {
  if (!state.currentAuthUser) return;
  const isCurrent = turn();
  const [{ ok, error }] = await Promise.all([loadOwnSongs(), loadOwnAlbums()]);
  if (!isCurrent()) return;
  problem = ok ? undefined : (error ?? t('Server nicht erreichbar'));
  draw();
  if (!ownUploads()?.items.some(isProcessing)) return;
  setTimeout(() => isCurrent() && loadIfSeen(), PACE);
}

export function startOwnUploads(): void {
  const section = addSection({
    key: KEY,
    title: t('Eigene Songs'),
    sub: t('Hochladen & verwalten'),
    color: '#FF2D55',
    icon: uploadIcon,
  });
  section.append(box);
  draw();

  const songAt = (index: number) => songs[index];
  const withItem =
    <Item>(itemAt: (index: number) => Item | undefined, act: (item: Item, call: ActionCall) => void) =>
    (call: ActionCall) => {
      const item = itemAt(call.index);
      if (item) act(item, call);
    };
  const albumAt = (index: number) => albums[index];
  handleActions(section, {
    retry: () => void load(),
    upload: (call) => void once(call, uploadDialogs.upload),
    'new-album': (call) => void once(call, uploadDialogs.editAlbum),
    'show-album': withItem(albumAt, ({ id }) => uploadDialogs.showAlbum(id)),
    'edit-album': withItem(albumAt, (album, call) => void once(call, () => uploadDialogs.editAlbum(album))),
    'delete-album': withItem(albumAt, uploadDialogs.deleteAlbum),
    play(call) {
      const song = songAt(call.index);
      if (song && !isSecondClick(call)) playUploads([song], 0);
    },
    'edit-song': withItem(songAt, uploadDialogs.editSong),
    'delete-song': withItem(songAt, uploadDialogs.deleteSong),
  });
  loadWhenShown(KEY, load);
  onUploadsChange(loadIfSeen);
  onSignInChange(() => {
    problem = undefined;
    draw();
  });
}
