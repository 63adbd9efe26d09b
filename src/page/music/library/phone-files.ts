/** The Android app's own files: where they lie, and the hand-over of finished downloads from the server. */
import type { TrackName } from '../../../shared/records';
import { isAndroid } from '../../core/host';
import { API, page } from '../../core/page';
import { t, tf } from '../../core/text';
import { refreshLibrary } from './refresh-library';

const AT_ONCE = 3;

export async function chooseMusicFolder(): Promise<void> {
  const { ok, error } = await API.pickMusicFolder();
  if (ok) await refreshLibrary();
  else if (error) await page.showAlert(error);
}

function showPhase(text: string): void {
  const phase = document.getElementById('sbProgressPhase');
  if (phase) phase.textContent = text;
}

/** Moves the server's files to the phone. A file that doesn't arrive stays on the server. */
export async function autoSyncToPhone(): Promise<void> {
  if (!isAndroid) return;
  const { files } = await API.library();
  const waiting = files.filter(({ local }) => local === false).map(({ name }) => name);
  const total = waiting.length;
  if (total === 0) return;
  let done = 0;
  const showCount = () => showPhase(tf('Übertrage aufs Handy ({0}/{1})...', done, total));

  async function move(name: TrackName): Promise<void> {
    const { ok, error } = await API.downloadToPhone(name).catch(() => ({ ok: false, error: undefined }));
    if (ok) await API.deleteTrack(name).catch(() => {});
    else page.showToast(`${tf('Übertragung fehlgeschlagen: {0}', name)}${error ? ` (${error})` : ''}`);
    done++;
    showCount();
  }
  async function work(): Promise<void> {
    for (let name = waiting.shift(); name !== undefined; name = waiting.shift()) await move(name);
  }
  showCount();
  await Promise.all(Array.from({ length: AT_ONCE }, work));
  showPhase(t('Fertig — auf dem Handy'));
  await refreshLibrary();
}
