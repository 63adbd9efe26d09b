/** Has the server download a song that the home view suggests, where the program doesn't stream everything. */
import { API, page } from '../../core/page';
import { t, tf } from '../../core/text';
import { downloadOptions } from '../downloads/download-options';
import { followDownload } from '../downloads/follow-download';
import { stopPreview } from '../previews/previews';

export async function downloadSong(query: string, label = query): Promise<void> {
  stopPreview();
  const { format, bitrate } = downloadOptions();
  const { ok, error } = await API.startDownload(query, format, bitrate, false, '', 'youtube').catch(() => ({
    ok: false,
    error: undefined,
  }));
  if (ok) followDownload();
  page.showToast(ok ? tf('Download gestartet: {0}', label) : (error ?? t('Download konnte nicht starten')));
}
