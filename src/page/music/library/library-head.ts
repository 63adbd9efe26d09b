/** The library's head: what its list holds, and the buttons for the whole of it. */
import './cover-head.css';
import { isAndroid } from '../../core/host';
import { state } from '../../core/page';
import { t, withoutSign } from '../../core/text';
import { byId } from '../../ui/markup/elements';
import { folderIcon, heartFilledIcon, playIcon } from '../../ui/markup/icons';
import { html } from '../../ui/markup/markup';
import { redraw } from '../../ui/markup/redraw';
import { wanted } from './library-order';
import { totalsText } from './track-totals';

export const libraryHead = html`<header class="cover-head" id="libraryHead">
    <div class="cover" id="libraryArt"></div>
    <div class="cover-head-facts"><h1 class="cut" id="libraryTitle">Lieblingssongs</h1><p class="cut" id="libraryFacts"></p></div>
    <div class="line">
      <button type="button" class="btn" id="libraryPlay" data-click="play-library 0" data-once disabled>${playIcon}<span class="if-room">Abspielen</span></button>
      <button type="button" class="btn secondary" id="libSmartShuffle" data-click="smart-shuffle" data-once title="Mischt deine Lieblingssongs clever und streut passende Empfehlungen ein">✨<span class="if-room">Smart Shuffle</span></button>
      <button type="button" class="btn secondary" id="libImport" data-click="import" title="Playlisten und Lieblingssongs von Spotify, Apple Music, Deezer oder YouTube übernehmen">⤵<span class="if-room">${withoutSign(t('⤵ Übernehmen'))}</span></button>
      <button type="button" class="btn secondary no-i18n" id="libAllToLikes" data-click="all-to-likes" hidden></button>
      ${isAndroid && html`<button type="button" class="btn secondary" data-click="folder">${folderIcon}Speicherort ändern</button>`}
    </div>
  </header>`;

/** Says what the rows below hold. */
export function drawLibraryHead(): void {
  const hasTracks = state.libraryTracks.length > 0;
  const showsLikes = wanted.mode === 'likes';
  const art = byId('libraryArt');
  for (const element of [art, byId('libraryHead')]) element.classList.toggle('likes', showsLikes);
  redraw(art, showsLikes ? heartFilledIcon : folderIcon);
  byId('libraryTitle').textContent = t(showsLikes ? 'Lieblingssongs' : 'Meine Dateien');
  byId('libraryFacts').textContent = hasTracks ? totalsText(state.libraryTracks, false) : '';
  byId('libraryPlay', HTMLButtonElement).disabled = !hasTracks;
}
