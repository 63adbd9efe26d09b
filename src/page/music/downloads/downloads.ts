/** Has the server download what stands in the sidebar's search field. */

import { API, page, provide } from '../../core/page';
import { t } from '../../core/text';
import { byId } from '../../ui/markup/elements';
import { downloadOptions, startDownloadOptions } from './download-options';
import { followDownload, startProgress } from './follow-download';

declare module '../../core/page' {
  interface PageOperations {
    /** The search field puts an operation in its place that plays the text. */
    startDownload(): Promise<void>;
  }
}

async function startDownload(): Promise<void> {
  const field = byId('sidebarQuery', HTMLInputElement);
  const text = field.value.trim();
  if (!text) {
    await page.showAlert(t('Bitte Suchbegriff oder Link eingeben'));
    return;
  }
  const { format, bitrate, playlist, platform } = downloadOptions();
  const { ok, error } = await API.startDownload(text, format, bitrate, playlist, '', platform);
  if (!ok) {
    await page.showAlert(error || t('Fehler beim Start'));
    return;
  }
  field.value = '';
  followDownload();
}

export function startDownloads(): void {
  provide(page, { startDownload });
  startProgress();
  startDownloadOptions();
  byId('sidebarQuery').addEventListener('keydown', (event) => {
    if (event.key === 'Enter' && !event.isComposing) void page.startDownload();
  });
}
