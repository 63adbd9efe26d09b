/** Publishes a single song: sends its file, waits until the server has converted it, and adds the cover. */
import { page } from '../../../core/page';
import { route } from '../../../core/request';
import { joinFacts, t } from '../../../core/text';
import type { UploadRecord } from '../../../facades/music';
import { playIcon } from '../../../ui/markup/icons';
import { html } from '../../../ui/markup/markup';
import { refreshLibrary } from '../../library/refresh-library';
import { tellUploadsChange } from '../upload-changes';
import { uploadDialogs } from '../upload-dialogs';
import { formatLength, uploadCover } from '../upload-display';
import { playUploads } from '../upload-playback';
import { askUploads, sendCover, songCover } from '../upload-requests';
import { COVER_LOST } from './cover-tile';
import type { SongFields } from './send-song';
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

const TITLE = 'Eigenen Song hochladen';
const PACE = [800, 1500] as const;

async function readConverted(id: string): Promise<UploadRecord | undefined> {
  const { ok, track } = await askUploads<{ track: UploadRecord }>(route`/api/uploads/${id}`);
  return ok && track?.status !== 'processing' ? track : undefined;
}

/** `again` goes back to the form. */
export async function publishSong(
  upload: Upload,
  file: File,
  fields: SongFields,
  again: () => void,
): Promise<void> {
  const { dialog, cover } = upload;
  const progress = showProgress(dialog, t(TITLE), { name: fields.title, artist: fields.artist, cover });
  let sent = 0;
  const tell = (share: number) => {
    sent = share;
    progress.tell(`${t('Wird hochgeladen …')} ${Math.round(share * 100)} %`, share);
  };
  tell(0);
  dialog.whenCancelled = () => {
    // Before that the server has nothing to publish.
    if (sent === 1) tellWhatStays();
  };
  const reply = await upload.send(file, fields, { signal: dialog.open, onProgress: tell });
  if (dialog.open.aborted) return;
  if (!reply.ok || !reply.id) {
    dialog.whenCancelled = undefined;
    dialog.show({
      title: t(TITLE),
      content: failureView(
        t(reply.error ?? 'Upload fehlgeschlagen'),
        html`<button type="button" class="btn" data-click="again">${t('Noch einmal')}</button>`,
      ),
      actions: { again },
    });
    return;
  }
  sent = 1;
  progress.tell(t('Wird umgewandelt …'));
  const { id } = reply;
  const song = await waitFor(() => readConverted(id), PACE, dialog.open);
  if (dialog.open.aborted) return;
  dialog.whenCancelled = undefined;
  await showResult(upload, song);
}

async function showResult({ dialog, cover }: Upload, song: UploadRecord | undefined): Promise<void> {
  if (song?.status !== 'public') {
    tellUploadsChange();
    dialog.show({
      title: t(TITLE),
      content: failureView(t(song?.error ?? TAKES_LONG), closeButton()),
      actions: { close: () => void dialog.close() },
    });
    return;
  }
  if (cover) {
    const { ok } = await sendCover(route`/api/uploads/${song.id}/cover`, cover);
    song.cover ||= ok;
  }
  const problems = cover && !song.cover ? t(COVER_LOST) : '';
  tellUploadsChange({ newestFirst: true });
  void refreshLibrary();
  if (dialog.open.aborted) {
    page.showToast(t('Dein Song ist online'));
    return;
  }
  const { id, title, artist, duration } = song;
  dialog.show({
    title: t(TITLE),
    content: successView(
      {
        cover: uploadCover(id, songCover(song)),
        title: 'Dein Song ist online!',
        facts: joinFacts([artist, title].filter(Boolean).join(' – '), formatLength(duration)),
        text: 'Alle Kavoron-Nutzer finden ihn jetzt auf der Startseite.',
        problems,
      },
      html`<button type="button" class="btn secondary" data-click="more">${t('Noch einen hochladen')}</button>
        <button type="button" class="btn" data-click="play">${playIcon}${t('Anhören')}</button>`,
    ),
    actions: {
      more: () => uploadDialogs.upload(),
      play() {
        void dialog.close();
        playUploads([song], 0);
      },
    },
  });
}
