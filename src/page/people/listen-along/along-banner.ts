/** Says whom the user hears along with, and takes the heard song into the own library. */
import './listen-along.css';
import type { TrackName } from '../../../shared/records';
import { isStreamName, stripExt } from '../../../shared/track-name';
import { haptic } from '../../core/haptic';
import { page, state } from '../../core/page';
import { requestQuietly } from '../../core/request';
import { t, tf } from '../../core/text';
import { sameUser } from '../../core/turns';
import { refreshLibrary } from '../../music/library/refresh-library';
import { isLikedSong, songKey, toggleLike } from '../../music/library/song-likes';
import { userSongs } from '../../music/library/user-songs';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { checkIcon, noteIcon, plusIcon } from '../../ui/markup/icons';
import { html, render } from '../../ui/markup/markup';
import { followedUser, onHeardTrack, stopListenAlong } from './following';

const OWNED = 'Hast du schon in deiner Bibliothek';
const OWNED_NOTICE = '„{0}“ hast du schon in deiner Bibliothek';

/** Says by its tip whether the song is in the library; without one it can be taken there. */
function drawSaved(tip?: string): void {
  const button = byId('listenAlongSave');
  button.classList.toggle('saved', tip !== undefined);
  button.title = t(tip ?? 'Titel in eigene Bibliothek übernehmen');
  render(button, tip === undefined ? plusIcon : checkIcon);
  byId('listenAlongOwned').hidden = tip === undefined;
}

/** Whether the track is in the own library, as a file or a stream; the banner shows it. */
function listenAlongOwned(track: TrackName | null, notify: boolean): boolean {
  const owned = Boolean(track) && userSongs().has(songKey(track ?? ''));
  drawSaved(owned ? OWNED : undefined);
  if (owned && notify) page.showToast(tf(OWNED_NOTICE, stripExt(track)));
  return owned;
}

/** Nobody may have looked at the library yet. */
async function checkOwned(track: TrackName | null): Promise<void> {
  if (listenAlongOwned(track, true) || !track || state.libraryMetaLoaded) return;
  await refreshLibrary();
  if (track === state.listenAlongState?.lastTrack) listenAlongOwned(track, true);
}

async function saveListenAlongTrack(): Promise<void> {
  const user = followedUser();
  const track = state.listenAlongState?.lastTrack;
  if (!user || !track) return;
  haptic();
  const button = byId('listenAlongSave', HTMLButtonElement);
  button.disabled = true;
  const json = { target_user_id: user.id, filename: track };
  const offline = t('Server nicht erreichbar');
  const isTheirs = sameUser();
  const reply = await requestQuietly<{ already_had_it: boolean }>('/api/listen/save', { json }, offline);
  button.disabled = false;
  if (!isTheirs()) return;
  if (!reply.ok) {
    page.showToast(reply.error || t('Speichern fehlgeschlagen'));
    return;
  }
  const { already_had_it: had } = reply;
  // Meanwhile the next song may have begun.
  if (track === state.listenAlongState?.lastTrack) drawSaved(had ? OWNED : 'In Bibliothek gespeichert');
  page.showToast(tf(had ? OWNED_NOTICE : '„{0}“ in deiner Bibliothek gespeichert', stripExt(track)));
  // The library's view lists files, and of the streams only those that are liked.
  if (isStreamName(track) && !isLikedSong(track)) toggleLike(track);
  void refreshLibrary();
}

export function startAlongBanner(): void {
  const banner = byId('listenAlongBanner');
  banner.role = 'group';
  banner.ariaLabel = t('Live mithören');
  render(
    banner,
    html`<span class="la-note">${noteIcon}</span>
      <span class="cut">${t('Live mit')} <b class="no-i18n" id="listenAlongName"></b></span>
      <span class="badge accent" id="listenAlongOwned" hidden>✓ ${t('In deiner Bibliothek')}</span>
      <button type="button" class="icon-btn la-save" id="listenAlongSave" data-click="save"></button>
      <button type="button" class="chip" data-click="stop">${t('Beenden')}</button>`,
  );
  handleActions(banner, { save: () => void saveListenAlongTrack(), stop: stopListenAlong });
  drawSaved();
  onHeardTrack((track) => {
    const user = followedUser();
    banner.hidden = !user;
    byId('listenAlongName').textContent = user?.name ?? '';
    void checkOwned(track);
  });
}
