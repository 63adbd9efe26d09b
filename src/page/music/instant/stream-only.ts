/** The program streams everything: what once downloaded songs now plays them, or says that there are no downloads. */
import './stream-only.css';
import { isStreamName } from '../../../shared/track-name';
import { page, provide, state } from '../../core/page';
import { whenStarted } from '../../core/started';
import { t } from '../../core/text';
import type { InstantPlay } from '../../facades/music';
import { byId } from '../../ui/markup/elements';
import { isLink } from '../search/search-state';
import { hideDiscoverDropdown } from '../search/suggestions';
import { listen } from './instant-play';
import { playLink } from './pasted-links';

export const saveCur: InstantPlay['saveCur'] = async (name) => {
  if (!isStreamName(name ?? state.currentTrackName)) return;
  page.showToast(
    t('Kavoron streamt jetzt alles – Herunterladen gibt es nur noch in der Handy-App (Offline speichern).'),
  );
};

/** Plays what stands in the sidebar's search field. */
async function playSearchText(): Promise<void> {
  const field = byId('sidebarQuery', HTMLInputElement);
  const text = field.value.trim();
  if (!text) return;
  field.value = '';
  hideDiscoverDropdown();
  if (isLink(text)) await playLink(text);
  else await listen('', text);
}

export function startStreamOnly(): void {
  document.body.classList.add('kav-stream-only');
  byId('sidebarQuery', HTMLInputElement).placeholder = t('Song suchen und abspielen');
  whenStarted(() => {
    provide(page, { startDownload: playSearchText });
  });
}
