/** What a DJ should know before the first broadcast. */
import { handleActions } from '../../../ui/markup/actions';
import { create, html } from '../../../ui/markup/markup';
import { openOverlay } from '../../../ui/overlays/overlays';

export const djSoftwareNote = html`<p class="hint">Serato, Rekordbox &amp; Co.: Läuft das DJ-Programm über die normale PC-Ausgabe, nimm „PC-Ton“ – er wird nur mitgehört, an deiner Aux-Buchse bzw. den Boxen ändert sich nichts. Hängen die Boxen am DJ-Controller, nimm „Audio-Eingang“ und wähle dort den Master- bzw. Record-Kanal des Controllers.</p>`;

export function showTips(): void {
  const overlay = create(html`
    <div class="modal" aria-labelledby="oamTipsTitle">
      <div class="modal-box oam-dialog">
        <h3 id="oamTipsTitle">Tipps</h3>
        <ul class="stack">
          <li>🎧 Leg mit Kopfhörern auf – sonst hört das Mikro die Musik doppelt.</li>
          <li>⏱ Deine Zuschauer hören dich etwa 5–8 Sekunden später.</li>
          <li>🖥 Fenster minimieren ist okay, die Übertragung läuft weiter.</li>
        </ul>
        ${djSoftwareNote}
        <div class="modal-actions"><button type="button" class="btn" data-click="close">OK</button></div>
      </div>
    </div>`);
  const close = openOverlay(overlay, () => close());
  handleActions(overlay, { close: () => close() });
}
