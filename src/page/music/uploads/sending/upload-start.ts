/** The way into an upload: choosing or dropping files. One becomes a song, several an album. */
import { wait } from '../../../../shared/wait';
import { page } from '../../../core/page';
import { authToken } from '../../../core/session';
import { t, tf } from '../../../core/text';
import { createTurns } from '../../../core/turns';
import { uploadIcon } from '../../../ui/markup/icons';
import { html, type Markup } from '../../../ui/markup/markup';
import { ACCEPTED_AUDIO, isAudioFile } from '../audio-files';
import { loadOwnAlbums } from '../own-albums';
import { formatSize } from '../upload-display';
import { showAlbumForm } from './album-form';
import { createSongSender } from './send-song';
import { showSongForm } from './song-form';
import { openDialog } from './upload-dialog-frame';
import { askUploadInfo, type UploadInfo } from './upload-info';
import type { Upload } from './upload-run';

const megabytes = (bytes: number) => tf('{0} MB', Math.round(bytes / 2 ** 20));

function choiceMarkup({ max_file, used, quota }: UploadInfo): Markup {
  return html`<button type="button" class="ud-drop" data-click="browse" data-dragover="over" data-dragleave="leave" data-drop="drop">${uploadIcon}
      <b>${t('Audiodatei auswählen oder hierher ziehen')}</b>
      <span class="hint">${t('MP3, WAV, FLAC, M4A, OGG, AIFF und mehr · bis')} ${megabytes(max_file)}</span>
      <span class="hint">💿 ${t('Mehrere Dateien auf einmal = Album oder EP')}</span></button>
    <input type="file" accept="${ACCEPTED_AUDIO}" data-change="chosen" multiple hidden />
    <div class="ud-quota"><div class="progress" style="--at:${Math.min(1, quota > 0 ? used / quota : 1)}"></div>
      <span class="hint">${tf('{0} von {1} belegt', formatSize(used), formatSize(quota))}</span></div>`;
}

function showChoice(upload: Upload, info: UploadInfo): void {
  const mark = (element: HTMLElement, isOver: boolean) => element.classList.toggle('over', isOver);
  const take = (files: FileList | null | undefined) => sortFiles(upload, info, [...(files ?? [])]);
  const step = upload.dialog.show({
    title: t('Eigenen Song hochladen'),
    content: choiceMarkup(info),
    focus: '.ud-drop',
    actions: {
      browse: () => step.querySelector('input')?.click(),
      chosen({ element }) {
        if (!(element instanceof HTMLInputElement)) return;
        take(element.files);
        // The same files can be chosen again.
        element.value = '';
      },
      over: ({ element }) => mark(element, true),
      leave: ({ element }) => mark(element, false),
      drop({ event, element }) {
        mark(element, false);
        if (event instanceof DragEvent) take(event.dataTransfer?.files);
      },
    },
  });
}

function sortFiles(upload: Upload, { max_file }: UploadInfo, chosen: readonly File[]): void {
  const songs = chosen.filter(isAudioFile);
  const files = songs.filter(({ size }) => size <= max_file);
  if (songs.length === 0) page.showToast(t('Das ist keine Audiodatei, die Kavoron kennt'));
  else if (files.length < songs.length) {
    page.showToast(`${t('Die Datei ist zu groß (höchstens')} ${megabytes(max_file)})`);
  }
  const [file] = files;
  if (files.length > 1) showAlbumForm(upload, files);
  else if (file) showSongForm(upload, file);
}

const turn = createTurns();
/** So many milliseconds a dropped song waits for the user's albums. */
const PATIENCE = 1500;

export async function openUpload(files: readonly File[] = []): Promise<void> {
  if (!authToken()) {
    page.showToast(t('Bitte zuerst anmelden'));
    return;
  }
  const isCurrent = turn();
  const albums = loadOwnAlbums();
  const info = await askUploadInfo();
  // The form for a song offers them, and a dropped one shows it at once: it had better not grow then.
  if (files.length > 0) await Promise.race([albums, wait(PATIENCE)]);
  if (!isCurrent()) return;
  if (!info.ok) {
    page.showToast(t(info.error ?? 'Server nicht erreichbar'));
    return;
  }
  if (info.blocked) {
    page.showToast(t('Du kannst gerade keine Songs hochladen – bitte wende dich an den Support'));
    return;
  }
  const dialog = await openDialog();
  if (!dialog) return;
  const known = { blocked: false, max_file: 0, genres: [], used: 0, quota: 0, ...info };
  const upload: Upload = {
    dialog,
    send: createSongSender(),
    cover: undefined,
    genre: '',
    albums,
    chooseAgain: () => showChoice(upload, known),
  };
  upload.chooseAgain();
  if (files.length > 0) sortFiles(upload, known, files);
}
