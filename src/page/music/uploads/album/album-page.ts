/** Shows an album that a user has published. */
import { assign } from '../../../../shared/assign';
import { page } from '../../../core/page';
import { route } from '../../../core/request';
import { joinFacts, t, tf } from '../../../core/text';
import type { UploadRecord } from '../../../facades/music';
import { onPlayingChange } from '../../../player/playback/what-plays';
import { shuffleArray } from '../../../player/queue/shuffle-and-repeat';
import { waitingNote } from '../../../ui/lists/waiting';
import { isSecondClick, once } from '../../../ui/markup/actions';
import { create } from '../../../ui/markup/markup';
import { redraw } from '../../../ui/markup/redraw';
import { refreshLibrary } from '../../library/refresh-library';
import { openDialog, type UploadDialog } from '../sending/upload-dialog-frame';
import { onUploadsChange } from '../upload-changes';
import { uploadDialogs } from '../upload-dialogs';
import { kindLabel } from '../upload-display';
import { markSaved, onUploadMarked, toggleUploadLike } from '../upload-marks';
import { openUploadMenu } from '../upload-menu';
import { playingUpload, playUploads } from '../upload-playback';
import type { UploadAlbumRecord } from '../upload-records';
import { askUploads } from '../upload-requests';
import { albumMarkup, isPublic, saveButton, songRows } from './album-page-markup';

/** The album that shows, and the list that its songs are drawn in. */
let shown: { dialog: UploadDialog; album: UploadAlbumRecord; list: Element } | undefined;

const readAlbum = (id: string) => askUploads<{ album: UploadAlbumRecord }>(route`/api/albums/${id}`);

function drawSongs(): void {
  if (shown) redraw(shown.list, songRows(shown.album, playingUpload()?.id));
}

async function saveAlbum(album: UploadAlbumRecord, button: HTMLElement): Promise<void> {
  const { ok, error, playlist } = await askUploads<{ playlist: string }>(
    route`/api/albums/${album.id}/save`,
    {
      json: {},
    },
  );
  if (!ok) {
    page.showToast(t(error ?? 'Fehler'));
    return;
  }
  album.in_library = true;
  markSaved(album.tracks?.filter(isPublic) ?? []);
  button.replaceWith(create(saveButton(true)));
  const saved = t('In deiner Bibliothek gespeichert');
  page.showToast(joinFacts(saved, playlist && tf('Playlist „{0}“', playlist)));
  void refreshLibrary();
  void page.refreshPlaylists();
}

export async function showAlbum(id: string): Promise<void> {
  const dialog = await openDialog();
  if (!dialog) return;
  const title = t('Album');
  dialog.show({ title, isWide: true, content: waitingNote(undefined, t('Lädt …')) });
  const { ok, album, error } = await readAlbum(id);
  if (dialog.open.aborted) return;
  if (ok && album) showLoaded(dialog, album);
  else {
    dialog.show({
      title,
      isWide: true,
      content: waitingNote(t(error ?? 'Album nicht gefunden')),
      actions: { retry: () => void showAlbum(id) },
    });
  }
}

function showLoaded(dialog: UploadDialog, album: UploadAlbumRecord): void {
  // Its cover may have changed since it was last seen.
  album.v = Date.now();
  const { kind, genre, uploader, tracks = [] } = album;
  const playable = tracks.filter(isPublic);
  const at = (index: number, act: (song: UploadRecord, place: number) => void) => {
    const song = tracks[index];
    if (song) act(song, playable.indexOf(song));
  };
  const view = dialog.show({
    title: joinFacts(kindLabel(kind), genre && t(genre)),
    isWide: true,
    content: albumMarkup(album),
    actions: {
      play: () => playUploads(playable, 0),
      shuffle: () => playUploads(shuffleArray([...playable]), 0),
      edit: (call) => void once(call, () => uploadDialogs.editAlbum(album)),
      save: (call) => void once(call, () => saveAlbum(album, call.element)),
      artist: ({ element }) => window.KavoronProfileUI?.openCard(uploader.id, element),
      song: (call) =>
        at(call.index, (_, place) => place >= 0 && !isSecondClick(call) && playUploads(playable, place)),
      like: ({ index }) => at(index, (song) => void toggleUploadLike(song)),
      // A song that can't be played yet has a menu of its own, or another one would be deleted in its place.
      menu: ({ index, element }) =>
        at(index, (song, place) =>
          place >= 0 ? openUploadMenu(playable, place, element) : openUploadMenu([song], 0, element),
        ),
    },
  });
  const list = view.querySelector('.ud-tracks') ?? view;
  shown = { dialog, album, list };
  dialog.open.addEventListener('abort', () => {
    if (shown?.list === list) shown = undefined;
  });
  drawSongs();
}

/** One of its songs may have been deleted from here. */
async function refreshShown(): Promise<void> {
  const before = shown;
  if (!before) return;
  const { ok, album } = await readAlbum(before.album.id);
  if (ok && album && shown === before) showLoaded(before.dialog, album);
}

export function startAlbumPage(): void {
  onUploadsChange(() => void refreshShown());
  onPlayingChange(drawSongs);
  onUploadMarked((id, marks) => {
    const song = shown?.album.tracks?.find((track) => track.id === id);
    if (song) assign(song, marks);
    drawSongs();
  });
}
