/** The automatic radio: the server fills the library with songs similar to one of them. */
import type { TrackName } from '../../../shared/records';
import { stripExt } from '../../../shared/track-name';
import { API, page } from '../../core/page';
import { t, tf } from '../../core/text';
import { downloadOptions } from '../downloads/download-options';
import { followDownload } from '../downloads/follow-download';

export async function startAutoRadio(name: TrackName): Promise<void> {
  const { format, bitrate } = downloadOptions();
  page.showToast(tf('Starte Radio ausgehend von "{0}"...', stripExt(name)));
  const { ok, error } = await API.radioAutoDownload(name, format, bitrate);
  if (ok) followDownload();
  else page.showToast(error ?? t('Konnte kein automatisches Radio starten'));
}
