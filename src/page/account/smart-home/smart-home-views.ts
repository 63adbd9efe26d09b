/** What the smart home's settings show. */
import { t } from '../../core/text';
import { html, type Markup } from '../../ui/markup/markup';

export interface HomeSettings {
  /** Where the server sends its messages; empty until the user has saved one. */
  url: string;
  on: boolean;
  /** Of what it tells. */
  events: readonly string[];
  all_events: readonly string[];
  /** How the last message went, in the server's words. */
  last: { status?: string | number } | null;
  secret_set: boolean;
}

const EVENTS: Readonly<Record<string, string>> = {
  wecker: 'Wecker klingelt',
  wecker_aus: 'Wecker ausgemacht',
  schlummern: 'Wecker auf Schlummern',
  schlaf_start: 'Schlaf-Timer gestartet',
  schlaf_ende: 'Schlaf-Timer abgelaufen (Musik aus)',
  party_start: 'Listening-Party gestartet',
};

function eventBox(name: string, isChosen: boolean): Markup {
  const label = Object.hasOwn(EVENTS, name) && EVENTS[name];
  return html`<label class="option">
    <input type="checkbox" class="check" name="event" value="${name}" ${isChosen && html`checked`} />
    ${label ? html`<span>${t(label)}</span>` : html`<span class="no-i18n">${name}</span>`}
  </label>`;
}

export const settingsView = ({
  url = '',
  on = false,
  events = [],
  all_events: known = Object.keys(EVENTS),
}: Partial<HomeSettings>): Markup => html`
  <form class="card stack" data-submit="save" novalidate>
    <h3 class="label">Kavoron → dein Smart Home</h3>
    <p class="hint">Kavoron schickt bei diesen Ereignissen eine Nachricht an deinen Raspberry Pi (z. B. Licht an, wenn der Wecker klingelt). Vorlage für den Pi: Kavoron_SmartHome_Pi.zip</p>
    <input type="url" class="field" id="zhUrl" value="${url}" placeholder="https://pi.deine-adresse.example/kavoron" aria-label="Adresse" spellcheck="false" autocomplete="off" />
    <div class="zh-events">${known.filter((name) => name !== 'test').map((name) => eventBox(name, events.includes(name)))}</div>
    <label class="option zh-on"><span>Eingeschaltet</span><input type="checkbox" class="switch push" id="zhOn" ${(on || !url) && html`checked`} /></label>
    <div class="line wrap">
      <button class="btn" id="zhSave">Speichern</button>
      <button type="button" class="btn secondary" id="zhTest" data-click="test" ${!url && html`disabled`}>Testen</button>
      <button type="button" class="btn secondary" id="zhSecret" data-click="secret">Neues Geheimnis</button>
    </div>
    <div id="zhSecretBox"></div>
    <p class="hint" id="zhStatus" role="status"></p>
  </form>
  <section class="card">
    <h3 class="label">Smart Home → Kavoron</h3>
    <p class="hint">Dein Pi kann auch Kavoron steuern, zum Beispiel am PC eine Playlist starten, wenn du nach Hause kommst. Starte dazu auf dem Pi das Programm <b class="no-i18n">kavoron_smarthome</b> mit dem Wort <b class="no-i18n">verknuepfen</b> und gib den Code, den es zeigt, unter „Account › Verknüpfte Apps“ ein.</p>
  </section>`;

export const secretView = (secret: string): Markup => html`<div class="zh-secret">
  <p>Dein Geheimnis – nur jetzt sichtbar. In kavoron_smarthome.json bei "geheimnis" eintragen:</p>
  <code class="no-i18n">${secret}</code>
  <button type="button" class="btn secondary small" id="zhCopy" data-click="copy">Kopieren</button>
</div>`;
