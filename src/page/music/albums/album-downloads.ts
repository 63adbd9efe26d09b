/** Has the server download the open album, or one of its songs. Instant play puts its notice in place of both. */
import { API, page, provide } from '../../core/page';
import { t } from '../../core/text';
import { downloadOptions } from '../downloads/download-options';
import { followDownload } from '../downloads/follow-download';
import type { AlbumRecord } from './album-record';
import { closeAlbumPanel } from './albums';

async function download(query: string, isList: boolean, platform: string): Promise<boolean> {
  const { format, bitrate } = downloadOptions();
  const { ok, error } = await API.startDownload(query, format, bitrate, isList, '', platform);
  if (ok) followDownload();
  else await page.showAlert(error || t('Fehler beim Start'));
  return ok;
}

export function provideAlbumDownloads(shownAlbum: () => AlbumRecord | undefined): void {
  provide(page, {
    async downloadWholeAlbum() {
      const address = shownAlbum()?.deezer_url;
      if (address && (await download(address, true, 'youtube'))) closeAlbumPanel();
    },
    async downloadAlbumTrack(index) {
      const query = shownAlbum()?.tracks?.[index]?.download_query;
      if (query && (await download(query, false, downloadOptions().platform))) closeAlbumPanel();
    },
  });
}
