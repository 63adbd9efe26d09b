/** The program streams everything: nothing offers a download, and what asks for one is told so. */
import './stream-only.css';
import { isStreamName } from '../../../shared/track-name';
import { page, state } from '../../core/page';
import { t } from '../../core/text';
import type { InstantPlay } from '../../facades/music';
import { byId } from '../../ui/markup/elements';

export const saveCur: InstantPlay['saveCur'] = async (name) => {
  if (!isStreamName(name ?? state.currentTrackName)) return;
  page.showToast(
    t('Kavoron streamt jetzt alles – Herunterladen gibt es nur noch in der Handy-App (Offline speichern).'),
  );
};

export function startStreamOnly(): void {
  document.body.classList.add('kav-stream-only');
  byId('sidebarQuery', HTMLInputElement).placeholder = t('Song suchen und abspielen');
}
