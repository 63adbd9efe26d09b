/** Publishes an album: makes it, sends its songs one after the other, and waits until the server has converted them. */
import { mayWorkLater, route } from '../../../core/request';
import { authToken } from '../../../core/session';
import { joinFacts, t, tf } from '../../../core/text';
import { playIcon } from '../../../ui/markup/icons';
import { html, type Markup } from '../../../ui/markup/markup';
import { refreshLibrary } from '../../library/refresh-library';
import { tellUploadsChange } from '../upload-changes';
import { uploadDialogs } from '../upload-dialogs';
import { formatLength, uploadCover } from '../upload-display';
import { playUploads } from '../upload-playback';
import type { UploadAlbumRecord } from '../upload-records';
import { albumCover, askUploads, sendCover } from '../upload-requests';
import type { SongFile } from './album-files';
import { COVER_LOST } from './cover-tile';
import type { writtenAlbum } from './form-parts';
import { makeAlbum } from './make-album';
import type { Upload } from './upload-run';
import {
  closeButton,
  failureView,
  showProgress,
  successView,
  TAKES_LONG,
  tellWhatStays,
} from './upload-views';
import { waitFor } from './waits';

const TITLE = 'Album oder EP hochladen';
const PACE = [1000, 1800] as const;

interface Album {
  id: string;
  title: string;
  artist: string;
  /** Whether its songs also go into the user's library. */
  inLibrary: boolean;
  /** Whether the server has taken any of them. */
  hasSongs: boolean;
  /** Whether the user has chosen a cover that the server hasn't taken. */
  lacksCover: boolean;
}
/** A song with its place in the album, from 1. */
type PlacedSong = SongFile & { place: number };

/** A song that the server hasn't taken. */
interface Problem {
  song: PlacedSong;
  error: string;
  /** The connection was lost, so the same may work later. */
  isPassing: boolean;
}

const listed = (problems: readonly Problem[]) =>
  problems.map(({ song, error }) => `${song.title}: ${t(error)}`);

/** Nobody wants an album without songs. The user may have signed out by now. */
async function dropEmpty(id: string, token: string): Promise<void> {
  const { ok, album } = await askUploads<{ album: UploadAlbumRecord }>(route`/api/albums/${id}`, { token });
  if (!ok || !album || album.tracks?.length) return;
  await askUploads(route`/api/albums/${id}/delete`, { json: { songs: false }, token });
  tellUploadsChange();
}

/** Answers what the server has against the album, if it doesn't take it. */
export async function publishAlbum(
  upload: Upload,
  written: ReturnType<typeof writtenAlbum>,
  songs: readonly SongFile[],
  inLibrary: boolean,
): Promise<string | undefined> {
  const { dialog, cover } = upload;
  const token = authToken();
  const { ok, id, error } = await makeAlbum(written);
  if (!ok || !id) return error ?? 'Das hat nicht geklappt';
  const isCovered =
    !cover || dialog.open.aborted || (await sendCover(route`/api/albums/${id}/cover`, cover)).ok;
  if (dialog.open.aborted) {
    await dropEmpty(id, token);
    return undefined;
  }
  dialog.open.addEventListener('abort', () => void dropEmpty(id, token));
  const { title, artist } = written;
  const placed = songs.map((song, index) => ({ ...song, place: index + 1 }));
  const album = { id, title, artist, inLibrary, hasSongs: false, lacksCover: !isCovered };
  void publishSongs(upload, album, placed);
  return undefined;
}

/** `refused` are those that it needn't try again. */
async function publishSongs(
  upload: Upload,
  album: Album,
  songs: readonly PlacedSong[],
  refused: readonly Problem[] = [],
): Promise<void> {
  const { dialog, cover } = upload;
  const { title: name, artist } = album;
  const progress = showProgress(dialog, t(TITLE), { name, artist, cover });
  let share = 0;
  dialog.whenCancelled = () => {
    if (album.hasSongs || share === 1) tellWhatStays();
  };

  const total = songs.reduce((sum, { file }) => sum + file.size, 0);
  const problems = [...refused];
  let before = 0;
  for (const [index, song] of songs.entries()) {
    const { file, title, place } = song;
    const onProgress = (sent: number) => {
      share = sent;
      const done = total ? (before + share * file.size) / total : 0;
      const text = tf('Song {0}/{1} · Wird hochgeladen …', index + 1, songs.length);
      progress.tell(`${text} ${Math.round(done * 100)} %`, done);
    };
    onProgress(0);
    const reply = await upload.send(
      file,
      {
        title,
        artist,
        genre: upload.genre,
        rights: '1',
        library: album.inLibrary ? '1' : '0',
        album_id: album.id,
        track_no: String(place),
      },
      { signal: dialog.open, onProgress },
    );
    if (dialog.open.aborted) return;
    before += file.size;
    album.hasSongs ||= reply.ok;
    if (!reply.ok) problems.push({ song, error: reply.error ?? '', isPassing: mayWorkLater(reply) });
    progress.complain(listed(problems).join(' · '));
  }

  progress.tell(t('Wird umgewandelt …'));
  const converted = album.hasSongs
    ? await waitFor(() => readConverted(album.id), PACE, dialog.open)
    : await readConverted(album.id);
  if (dialog.open.aborted) return;
  dialog.whenCancelled = undefined;
  tellUploadsChange();
  void refreshLibrary();
  showResult(upload, album, problems, converted);
}

async function readConverted(id: string): Promise<UploadAlbumRecord | undefined> {
  const { ok, album } = await askUploads<{ album: UploadAlbumRecord }>(route`/api/albums/${id}`);
  const isWorking = album?.tracks?.some(({ status }) => status === 'processing');
  return ok && !isWorking ? album : undefined;
}

function showResult(
  upload: Upload,
  album: Album,
  problems: readonly Problem[],
  converted: UploadAlbumRecord | undefined,
): void {
  const { dialog } = upload;
  const tracks = converted?.tracks ?? [];
  const online = tracks.filter(({ status }) => status === 'public');
  const broken = tracks.filter(({ status }) => status === 'error');
  const reasons = [...listed(problems), ...broken.map(({ title, error = '' }) => `${title}: ${t(error)}`)];
  const lost = album.lacksCover ? [t(COVER_LOST)] : [];
  const missing = problems.filter(({ isPassing }) => isPassing);
  const isOnline = converted && online.length > 0;
  const again =
    missing.length > 0 &&
    html`<button type="button" class="btn ${isOnline && 'secondary'}" data-click="again">${t('Noch einmal')}</button>`;

  dialog.show({
    title: t(TITLE),
    content: isOnline
      ? successMarkup(converted, online.length, [...reasons, ...lost].join(' · '), again)
      : failureView(reasons.join(' · ') || t(TAKES_LONG), html`${closeButton()}${again}`),
    actions: {
      again() {
        const refused = problems.filter(({ isPassing }) => !isPassing);
        const songs = missing.map(({ song }) => song);
        void publishSongs(upload, album, songs, refused);
      },
      close: () => void dialog.close(),
      show: () => uploadDialogs.showAlbum(album.id),
      play() {
        void dialog.close();
        playUploads(online, 0);
      },
    },
  });
}

function successMarkup(album: UploadAlbumRecord, count: number, problems: string, again: Markup | false) {
  const { id, title, duration } = album;
  return successView(
    {
      cover: uploadCover(id, albumCover({ ...album, v: Date.now() })),
      title: 'Dein Album ist online!',
      facts: joinFacts(`${title} – ${tf('{0} Songs', count)}`, formatLength(duration)),
      text: 'Alle Kavoron-Nutzer finden es jetzt auf der Startseite.',
      problems,
    },
    html`${again}<button type="button" class="btn secondary" data-click="show">${t('Album ansehen')}</button>
      <button type="button" class="btn" data-click="play">${playIcon}${t('Anhören')}</button>`,
  );
}
