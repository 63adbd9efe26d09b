/** The settings' card that shows or hides what only streamers need, and tells how the overlay gets into OBS. */
import './streamer-mode.css';
import { haptic } from '../../core/haptic';
import { page, provide } from '../../core/page';
import { addCard, settingsPage } from '../../frame/settings/settings-pages';
import { copy } from '../../ui/controls/clipboard';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { slidersIcon } from '../../ui/markup/icons';
import { html } from '../../ui/markup/markup';
import { shownAddress } from '../stream-studio/stream-studio-tabs';
import { openStreamStudio } from '../stream-studio/stream-studio-window';
import { isStreamerModeOn, keepStreamerMode } from './is-streamer';

/**
 * Worked out once, when the module loads; the green variant only adds its query to it.
 */
const address = `${shownAddress()}/overlay`;

/**
 * The id does two jobs: it marks the element that holds the address, and it is the argument of the
 * button's copy action, by which copyText finds that element again. It must therefore be unique in
 * the page.
 */
const copyable = (id: string, address: string) =>
  html`<span class="line sm-address"><code class="selectable cut no-i18n" id="${id}">${address}</code>
    <button type="button" class="btn small secondary push" data-click="copy ${id}">Kopieren</button></span>`;

/**
 * The steps for OBS start out hidden until showSwitch has read the setting. The button for the
 * studio lies outside them, so it can be used with the mode off as well.
 */
const markup = html`<section class="card" id="streamerModeCard">
  <h3 class="label">Streamer-Modus</h3>
  <div class="stack">
  <label class="option">
    <span class="hint">Zeigt Cover, Titel und Fortschritt als Overlay in OBS an - läuft komplett lokal auf deinem PC, es muss nichts freigegeben werden.<br />Blendet außerdem die Kategorie „Streaming“ ein (Songwünsche aus dem Kick-Chat).</span>
    <input type="checkbox" role="switch" class="switch push" id="streamerModeToggle" aria-label="Streamer-Modus" data-change="switch" />
  </label>
  <div><button type="button" class="btn secondary" id="openStreamStudioBtn" data-click="studio">${slidersIcon}Stream-Studio öffnen</button></div>
  <div class="stack" id="streamerModeDetails" hidden>
    <ol class="sm-steps">
      <li>In OBS eine neue Quelle hinzufügen: <b>Browser</b></li>
      <li>Als URL eintragen: ${copyable('streamerOverlayUrl', address)}</li>
      <li>Breite/Höhe der Quelle z.B. auf 600×200 setzen - die Größe der Quelle bestimmt nur den sichtbaren Ausschnitt, das Overlay selbst passt sich automatisch an.</li>
      <li>Läuft der Hintergrund in OBS nicht transparent durch (kommt bei manchen OBS-Versionen/Grafiktreibern vor), stattdessen diese Adresse mit grünem Hintergrund zum Wegfiltern (Chroma Key) verwenden: ${copyable('streamerOverlayUrlGreen', `${address}?bg=green`)}</li>
    </ol>
    <p class="hint">Das Overlay zeigt sich automatisch, sobald ein Titel läuft, und blendet sich wieder aus, sobald pausiert oder gestoppt wird - in OBS muss dafür nichts manuell ein-/ausgeblendet werden.</p>
  </div>
  </div>
</section>`;

/**
 * Draws from what is stored, not from the checkbox, so it can be called at any time, but only once
 * the card is in the page.
 */
function showSwitch(): void {
  const isOn = isStreamerModeOn();
  byId('streamerModeToggle', HTMLInputElement).checked = isOn;
  byId('streamerModeDetails').hidden = !isOn;
}

/**
 * Copies the text as it is shown, so both addresses need no more than their id here.
 */
function copyText(id: string): void {
  haptic();
  void copy(byId(id).textContent ?? '');
}

export function startStreamerMode(): void {
  // Streaming software finds the overlay only where the desktop program serves it.
  if (!window.DesktopBridge) return;
  // Offered on the page object, so that a switch elsewhere can take the same path as the one on
  // this card.
  provide(page, {
    toggleStreamerModeUi(enabled) {
      haptic(8);
      // Has to come before showSwitch, which reads the setting back: the other way round,
      // switching on would still find the old value, uncheck the box and keep the steps hidden.
      keepStreamerMode(enabled);
      showSwitch();
    },
  });
  const card = addCard('community', markup, 'discordStatusCard');
  // The names match the data-change and data-click values in the markup above; what follows the
  // name there, as in "copy streamerOverlayUrl", arrives as the argument.
  handleActions(card, {
    switch: ({ element }) =>
      page.toggleStreamerModeUi?.(element instanceof HTMLInputElement && element.checked),
    copy: ({ argument }) => copyText(argument),
    studio: () => openStreamStudio(),
  });
  // The setting may have been changed while the page was out of sight, so it is read again each
  // time the page shows.
  settingsPage('community').addEventListener('shown', showSwitch);
  showSwitch();
}
