/** The import's card as it stands before anything has happened. */
import { t, withoutSign } from '../../core/text';
import { html, type Markup, withBold } from '../../ui/markup/markup';

/** Translated as a whole, so that the bold words may stand elsewhere in another language. */
const step = (text: string): Markup => html`<li class="no-i18n"><span>${withBold(t(text))}</span></li>`;

export const cardMarkup: Markup = html`
  <h3 class="label">Musik übernehmen</h3>
  <p class="hint">Hol deine Playlisten und Lieblingssongs von Spotify, Apple Music, Deezer oder YouTube zu Kavoron. Es wird nichts heruntergeladen – die Songs werden gestreamt und sind sofort da.</p>
  <form class="im-box im-link" data-submit="link" novalidate>
    <div class="line">
      <span class="im-services" aria-hidden="true"><i>S</i><i>A</i><i>D</i><i>▶</i></span>
      <input class="field" id="imLink" inputmode="url" data-input="link-typed" placeholder="Playlist- oder Album-Link einfügen …" aria-label="Link" spellcheck="false" autocomplete="off" />
      <button class="btn" id="imLinkButton">${withoutSign(t('⤵ Übernehmen'))}</button>
    </div>
    <p class="hint">In Spotify, Apple Music, Deezer oder YouTube bei der Playlist auf „Teilen › Link kopieren“ – oder die Playlist einfach hierher ziehen.</p>
  </form>
  <div id="imSpotify"></div>
  <div class="im-divider" id="imDivider" hidden><span>Ohne Anmeldung – geht immer</span></div>
  <div class="im-box im-free">
    <div class="line">
      <span class="cover im-liked" aria-hidden="true">💚</span>
      <div class="row-text"><b>Lieblingssongs ohne Anmeldung</b><p class="hint">Geht mit jedem Spotify-Konto – auch ohne Premium. Genauso für jede Playlist.</p></div>
    </div>
    <ol class="im-steps">
      ${step('Spotify am PC öffnen (App oder open.spotify.com) und zu <b>Lieblingssongs</b> gehen')}
      ${step('Einen Song anklicken, dann <b>Strg+A</b> (alle markieren) und <b>Strg+C</b> (kopieren)')}
      ${step('Hier ins Feld klicken und <b>Strg+V</b> – Kavoron erkennt die Songs von selbst')}
    </ol>
    <textarea class="field" id="imList" data-input="list-typed" placeholder="Hier einfügen (Strg+V) – Songlinks, ein Playlist-Link oder „Interpret - Titel“, eine Zeile pro Song" aria-label="Songs" spellcheck="false"></textarea>
    <div class="im-buttons">
      <button type="button" class="btn secondary" id="imListButton" data-click="list">Prüfen</button>
      <button type="button" class="im-upload" data-click="choose-file">📄 Oder Datei hochladen (.json / .csv / .txt)</button>
      <span class="hint push no-i18n" id="imLines"></span>
    </div>
    <input type="file" id="imFile" data-change="file" accept=".json,.csv,.txt,.tsv,application/json,text/csv,text/plain" hidden />
  </div>
  <p class="hint error no-i18n" id="imMsg" role="alert"></p>
  <div id="imPreview"></div>
  <details>
    <summary>Alternative: kompletten Spotify-Datenexport anfordern</summary>
    <ol class="im-steps">
      ${step('Die <b>Datenschutz</b>-Seite deiner Kontoeinstellungen öffnen (spotify.com/account/privacy) und dich anmelden')}
      ${step('Hake <b>Kontodaten</b> an und tippe auf <b>Daten anfordern</b> – Spotify schickt dir eine Mail zur Bestätigung.')}
      ${step('Nach ein paar Tagen kommt der Download-Link. Im ZIP liegen <b>YourLibrary.json</b> (Lieblingssongs) und <b>Playlist1.json</b> (deine Playlisten).')}
      ${step('Datei oben über <b>„Oder Datei hochladen“</b> auswählen – fertig.')}
    </ol>
  </details>`;
