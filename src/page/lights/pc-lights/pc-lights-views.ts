/** What the PC lighting's page in the settings shows. */
import { IP_PATTERN } from '../../core/ip-address';
import { t, tf } from '../../core/text';
import type { PcLights, RgbSettings } from '../../facades/lights';
import { closeIcon, plusIcon } from '../../ui/markup/icons';
import { html, type Markup } from '../../ui/markup/markup';
import { PALETTE_NAMES } from '../light-core/palettes';
import { MOST_LEDS } from './rgb-settings';
import { EFFECTS } from './strip-effects';

type Choice = readonly (readonly [value: string, label: string])[];

/** Those of the light show, behind the cover's. */
const PALETTES: Choice = [
  ['art', 'Vom Albumcover'],
  ...Object.entries(PALETTE_NAMES),
  ['custom', 'Eigene Farben'],
];
const PAUSES: Choice = [
  ['glow', 'Sanftes Leuchten'],
  ['off', 'Licht aus'],
];

const choice = (
  id: string,
  label: string,
  choices: Choice,
  chosen?: string,
): Markup => html`<label class="rg-row">
  <span>${t(label)}</span>
  <select class="field" id="${id}" data-change="${id}">${choices.map(
    ([value, name]) =>
      html`<option value="${value}" ${value === chosen && html`selected`}>${t(name)}</option>`,
  )}</select>
</label>`;

const slider = (id: string, label: string, least: number, share: number): Markup => {
  const value = Math.round(100 * share);
  return html`<label class="rg-row">
    <span>${t(label)}</span>
    <input type="range" class="range" id="${id}" data-input="${id}" min="${least}" max="100" value="${value}" />
    <output class="time">${value}</output>
  </label>`;
};

const effectCard = (settings: RgbSettings): Markup => html`
  <section class="card stack">
    <h3 class="label">Effekt</h3>
    <div class="line wrap" role="group" aria-label="${t('Effekt')}">${EFFECTS.map(
      ({ key, name }) =>
        html`<button type="button" class="chip ${key === settings.fx && 'on'}" aria-pressed="${String(key === settings.fx)}" data-group="rgFx" data-value="${key}" data-change="effect ${key}">${t(name)}</button>`,
    )}</div>
    ${slider('rgBright', 'Helligkeit', 5, settings.bright)}
    ${slider('rgBass', 'Bass-Wirkung', 0, settings.bass)}
    ${choice('rgPal', 'Farben', PALETTES)}
    ${choice('rgIdle', 'Wenn die Musik pausiert', PAUSES, settings.idle)}
    <p class="hint">Die Farben gelten auch für die DMX-Lichtshow.</p>
  </section>`;

const orgbCard = ({ on, host, port }: RgbSettings['orgb']): Markup => html`
  <section class="card stack">
    <label class="line">
      <span>
        <b>PC-Komponenten (OpenRGB)</b>
        <small class="hint"><span>Mainboard, RAM, Grafikkarte, Lüfter, Tastatur, Maus: Dafür brauchst du das kostenlose Programm OpenRGB</span> (<a href="https://openrgb.org" target="_blank" rel="noreferrer">openrgb.org</a>). <span>Dort im Reiter „SDK Server“ auf „Start Server“ – und die RGB-Programme der Hersteller schließen, sonst kommen sie sich in die Quere.</span></small>
      </span>
      <input type="checkbox" role="switch" class="switch push" id="rgOrgb" data-change="rgOrgb" ${on && html`checked`} />
    </label>
    <div class="stack" id="rgOrgbBox">
      <form class="line" data-submit="rgConn" novalidate>
        <input class="field" id="rgHost" data-change="rgHost" value="${host}" title="${t('Adresse')}" aria-label="${t('Adresse')}" spellcheck="false" autocomplete="off" />
        <input class="field rg-number" id="rgPort" data-change="rgPort" value="${port}" title="${t('Port')}" aria-label="${t('Port')}" inputmode="numeric" autocomplete="off" />
        <button class="btn secondary" id="rgConn">Verbinden</button>
      </form>
      <p class="rg-status" id="rgStatus" role="status"></p>
      <ul id="rgDevices"></ul>
    </div>
  </section>`;

interface Lamp {
  name: string;
  detail: string;
  off: boolean | undefined;
}

/** `key` names the row's actions. */
const lampRow = (
  key: string,
  index: number,
  { name, detail, off }: Lamp,
  canRemove = true,
): Markup => html`<li class="line">
  <label class="option">
    <input type="checkbox" class="check" data-click="${key} ${index}" ${!off && html`checked`} />
    <span class="cut no-i18n">${name}</span>
    <span class="hint no-i18n">${detail}</span>
  </label>
  ${canRemove && html`<button type="button" class="icon-btn small push" title="${t('Entfernen')}" data-click="${key}-remove ${index}">${closeIcon}</button>`}
</li>`;

const ledCount = (leds: number) => tf('{0} LEDs', leds);

export const orgbRows = (devices: PcLights['state']['devices'], { off }: RgbSettings['orgb']): Markup[] =>
  devices.map(({ name, leds }, index) =>
    lampRow('device', index, { name, detail: ledCount(leds), off: off.includes(name) }, false),
  );

export const goveeRows = (lamps: RgbSettings['govee']): Markup[] =>
  lamps.map(({ ip, sku, off }, index) =>
    lampRow('govee', index, { name: `Govee ${sku}`.trim(), detail: ip, off }),
  );

export const wledRows = (strips: RgbSettings['wled']): Markup[] =>
  strips.map(({ ip, leds, off }, index) =>
    lampRow('wled', index, { name: `WLED ${ip}`, detail: ledCount(leds), off }),
  );

export function orgbStatus({ orgb, orgbErr, devices }: PcLights['state']): Markup {
  const lines = {
    off: html``,
    wait: html`<span class="hint">${t('Verbinde …')}</span>`,
    ok: html`<span class="rg-good">● ${tf('Verbunden – {0} Geräte', devices.length)}</span>`,
    err: html`<span class="rg-bad">○ ${orgbErr}</span>`,
  };
  return lines[orgb];
}

const addressField = (id: string, placeholder: string): Markup =>
  html`<input class="field" id="${id}" pattern="${IP_PATTERN}" placeholder="${t(placeholder)}" aria-label="${t('IP-Adresse')}" inputmode="decimal" spellcheck="false" autocomplete="off" />`;

const goveeCard = (): Markup => html`
  <section class="card stack">
    <div>
      <b>Govee-Strips und -Lampen</b>
      <small class="hint">In der Govee-App beim Gerät unter Einstellungen die „LAN-Steuerung“ einschalten (nicht jedes Modell hat sie). PC und Gerät müssen im selben WLAN sein. Der ganze Strip leuchtet in einer Farbe.</small>
    </div>
    <form class="line" data-submit="govee-add" novalidate>
      <button type="button" class="btn secondary" id="rgGvScan" data-click="govee-scan">Im WLAN suchen</button>
      ${addressField('rgGvIp', 'oder IP-Adresse')}
      <button class="icon-btn" id="rgGvAdd" title="${t('Hinzufügen')}">${plusIcon}</button>
    </form>
    <p class="hint" id="rgGvMsg" role="status"></p>
    <ul id="rgGovee"></ul>
  </section>`;

const wledCard = (): Markup => html`
  <section class="card stack">
    <div>
      <b>WLED-Strips</b>
      <small class="hint">Für selbstgebaute LED-Strips mit WLED. Jede LED wird einzeln angesteuert – Lauflicht und Farbwelle laufen über den ganzen Strip.</small>
    </div>
    <form class="line" data-submit="wled-add" novalidate>
      ${addressField('rgWlIp', 'IP-Adresse')}
      <input type="number" class="field rg-number" id="rgWlN" min="1" max="${MOST_LEDS}" placeholder="LEDs" aria-label="LEDs" />
      <button class="btn secondary" id="rgWlAdd">Hinzufügen</button>
    </form>
    <ul id="rgWled"></ul>
  </section>`;

/** The lists of lamps and the connection's state come by the functions above, the chosen colours by the page. */
export const pcLightsPage = (settings: RgbSettings): Markup => html`
  <section class="card stack">
    <label class="line">
      <span>
        <b>PC-Beleuchtung einschalten</b>
        <small class="hint">PC-Komponenten und LED-Strips leuchten im Takt der Musik – jeder Bass-Schlag ist zu sehen. Läuft unabhängig von der DMX-Lichtshow.</small>
      </span>
      <input type="checkbox" role="switch" class="switch push" id="rgOn" data-change="rgOn" ${settings.on && html`checked`} />
    </label>
    <canvas id="rgStrip" width="900" height="34" role="img" aria-label="${t('Vorschau')}"></canvas>
    <p class="hint">Vorschau – so leuchten deine Geräte gerade. Spiel einen Song ab.</p>
  </section>
  <div id="rgRest">
    ${effectCard(settings)}
    ${orgbCard(settings.orgb)}
    ${goveeCard()}
    ${wledCard()}
  </div>`;
