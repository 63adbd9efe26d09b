/** The head of the open playlist: its cover, name and length, and the buttons that play it. */
import type { TrackName } from '../../../shared/records';
import { state } from '../../core/page';
import { accentOf, loadPicture } from '../../player/fullscreen/cover-accent';
import { changeCover } from '../../player/playback/current-cover';
import { applyMarqueeTitle } from '../../ui/controls/marquee';
import { TILE_SIZE } from '../../ui/lists/covers';
import { byId } from '../../ui/markup/elements';
import { chevronLeftIcon, moreIcon, playIcon, playlistIcon, shuffleIcon } from '../../ui/markup/icons';
import { html, setBackground } from '../../ui/markup/markup';
import { heldTracks } from '../library/track-lists';
import { totalsText } from '../library/track-totals';
import { recordOf, shownName } from '../playlists/playlist-store';

export const headMarkup = html`<button type="button" class="btn quiet small" id="playlistBack" data-click="back">${chevronLeftIcon}Zurück</button>
  <header class="cover-head" id="playlistHead">
    <div class="cover" id="playlistDetailArt">${playlistIcon}</div>
    <div class="cover-head-facts">
      <h1 class="no-i18n" id="playlistDetailTitle"></h1>
      <p class="cut" id="playlistDetailMeta"></p>
    </div>
    <div class="line">
      <button type="button" class="btn needs-tracks" data-click="play 0" data-once>${playIcon}<span class="if-room">Abspielen</span></button>
      <button type="button" class="btn secondary needs-tracks" data-click="shuffle" data-once>${shuffleIcon}<span class="if-room">Shuffle</span></button>
      <button type="button" class="btn secondary needs-tracks" id="playlistSmart" data-click="smart" data-once title="Clever mischen + passende Empfehlungen einstreuen">✨<span class="if-room">Smart</span></button>
      <button type="button" class="icon-btn" data-click="options" title="Playlist-Optionen">${moreIcon}</button>
    </div>
  </header>
  <label class="option"><input type="checkbox" class="switch" id="playlistPublish" data-change="publish" /><span class="cut">Als Sender veröffentlichen <span class="muted">(andere Nutzer können mithören)</span></span></label>`;

export function showPublished(): void {
  byId('playlistPublish', HTMLInputElement).checked =
    recordOf(state.activePlaylistName ?? '')?.is_public === true;
}

let heroTrack: TrackName | undefined;
let heroArt: string | null = null;

/** Shows the cover, and colours the head after it. */
async function showArt(art: string | null): Promise<void> {
  heroArt = art;
  setBackground(byId('playlistDetailArt'), art);
  const picture = art && (await loadPicture(art));
  if (heroArt === art) byId('playlistHead').style.setProperty('--tint', picture ? accentOf(picture) : null);
}

function showHeroCover(first: TrackName | undefined): void {
  if (first === heroTrack) return;
  heroTrack = first;
  if (first === undefined) void showArt(null);
  else void changeCover(first, () => heroTrack === first, showArt, { size: TILE_SIZE });
}

/** Draws what is known of the open playlist. */
export function drawHead(name: string, tracks: readonly TrackName[]): void {
  const isKnown = heldTracks(name) !== undefined;
  applyMarqueeTitle(byId('playlistDetailTitle'), shownName(name));
  byId('playlistDetailMeta').textContent = isKnown ? totalsText(tracks) : '';
  for (const button of byId('playlistDetail').querySelectorAll<HTMLButtonElement>('.needs-tracks')) {
    button.disabled = tracks.length === 0;
  }
  showPublished();
  showHeroCover(tracks[0]);
}
