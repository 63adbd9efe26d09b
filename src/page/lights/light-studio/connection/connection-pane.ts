/** How the program reaches the lamps: the DMX adapter, its state, and the setup as a file. */
import { IP_PATTERN } from '../../../core/ip-address';
import { t } from '../../../core/text';
import type { LightInterface, LightSettings } from '../../../facades/lights';
import { copy } from '../../../ui/controls/clipboard';
import { handleActions } from '../../../ui/markup/actions';
import { create, html, type Markup, render } from '../../../ui/markup/markup';
import { firstUniverse, UNIVERSES } from '../../fixtures/patch';
import { output } from '../../light-show/lamp-output';
import { RATES } from '../../light-show/light-settings';
import { save } from '../../light-show/show-rig';
import { findNodes } from '../fixtures/lamp-search';
import { choice, counts, picks } from '../light-setting-rows';
import { IFACES } from '../light-studio-tables';
import { draw, drawPane, drawStatus, type Pane } from '../light-studio-window';
import { connectAnew, NETWORK } from './connect-anew';
import { lightDiagnosis } from './light-diagnosis';
import { drawMonitor, drawOutputLine, outputMonitor } from './output-display';
import { choosePortIn } from './port-choice';
import { chooseSetup, saveSetup } from './setup-file';

const USB: readonly LightInterface[] = ['enttec', 'opendmx', 'udmx', 'siudi'];
const HIGHEST_UNIVERSE = 32_767;
const PACES = RATES.map((rate) => [rate, `${rate} Hz`] as const);
const COUNTS = Array.from({ length: UNIVERSES }, (_, index) => [index + 1, String(index + 1)] as const);

const interfaceCards = (chosen: LightInterface): Markup =>
  html`<div class="li-ifaces">${IFACES.map(
    ([
      type,
      name,
      help,
    ]) => html`<button type="button" class="card ${type === chosen && 'on'}" data-click="interface ${type}" aria-pressed="${String(type === chosen)}">
    <b>${t(name)}</b>
    <small class="li-note">${t(help)}</small>
  </button>`,
  )}</div>`;

function networkRows({ iface, unis }: LightSettings): Markup {
  const isArtNet = iface.type === 'artnet';
  return html`<div class="li-box">
    <label class="li-row">
      <span>${t('IP-Adresse des Knotens')}</span>
      <input class="field no-i18n" data-change="host" pattern="${IP_PATTERN}" value="${iface.host}" placeholder="${isArtNet ? '255.255.255.255' : 'Multicast'}" />
    </label>
    <label class="li-row">
      <span>${t('Universum')}</span>
      <input type="number" class="field" data-change="universe" min="${isArtNet ? 0 : 1}" max="${HIGHEST_UNIVERSE}" value="${firstUniverse(iface)}" />
    </label>
    ${choice('unis', 'Anzahl Universen', COUNTS, unis, 'Je 512 Kanäle – nur nötig bei sehr vielen Geräten')}
  </div>
  ${
    isArtNet &&
    html`<button type="button" class="btn secondary" data-click="find">🔍 ${t('Art-Net-Geräte im Netzwerk suchen')}</button>
    <div id="liNodes"></div>`
  }`;
}

const usbRows = (isConnected: boolean): Markup => html`
  <button type="button" class="btn ${isConnected && 'secondary'}" data-click="connect">${t(isConnected ? 'Anderen USB-Adapter wählen' : 'USB-Adapter verbinden')}</button>
  <div id="liPorts"></div>`;

const siudiRows = (): Markup => html`
  <p class="li-note">${t('Experimentell: Dieser Treiber ist nach einem älteren Nicolaudie-Modell nachgebaut und noch nicht an deinem Gerät erprobt. Klappt es nicht, „Diagnose kopieren“ und die Angaben schicken.')}</p>
  <button type="button" class="btn" data-click="probe">🔎 ${t('Adapter durchsuchen')}</button>
  <p class="li-note" id="liProbe" role="status"></p>
  <button type="button" class="btn secondary" data-click="diagnosis">📋 ${t('Diagnose kopieren')}</button>`;

function view(settings: LightSettings): Markup {
  const { type } = settings.iface;
  return html`
    <h3 class="li-head">${t('DMX-Ausgabe')}</h3>
    ${interfaceCards(type)}
    ${NETWORK.includes(type) && networkRows(settings)}
    ${USB.includes(type) && usbRows(output.status.connected)}
    <p id="liOut" role="status"></p>
    ${type !== 'none' && html`<div class="li-box">${choice('rate', 'Sende-Tempo', PACES, settings.rate, 'Langsamer stellen, wenn Geräte flackern oder zucken')}</div>`}
    ${type === 'siudi' && siudiRows()}
    <h3 class="li-head">${t('DMX-Monitor')}</h3>
    ${outputMonitor}
    <h3 class="li-head">${t('Sichern')}</h3>
    <div class="li-pair">
      <button type="button" class="btn secondary" data-click="save">${t('Einrichtung speichern')}</button>
      <button type="button" class="btn secondary" data-click="load">${t('Einrichtung laden')}</button>
    </div>`;
}

async function chooseInterface(type: LightInterface, { iface }: LightSettings): Promise<void> {
  if (USB.includes(type)) {
    iface.type = type;
    // The user connects one when it is plugged in.
    void output.disconnect();
    save();
    draw();
  } else await connectAnew(type);
  // What belongs to the interface lies below the cards.
  document.getElementById('liOut')?.scrollIntoView({ block: 'nearest' });
}

async function connectAdapter(type: LightInterface, box: HTMLElement): Promise<void> {
  box.replaceChildren(create(html`<p class="li-note">${t('Suche Adapter …')}</p>`));
  await connectAnew(type, choosePortIn(box));
  // That there was none can still be read in the pane that has taken this one's place.
  const warning = box.querySelector('.li-warn');
  if (warning) document.getElementById('liPorts')?.replaceChildren(warning);
}

async function probe(button: HTMLButtonElement, note: HTMLElement): Promise<void> {
  const tell = (text: string) => {
    note.textContent = text;
  };
  button.disabled = true;
  try {
    const { found } = await output.siudiProbe(tell);
    tell(
      found
        ? `✓ ${t('Gefunden – Kavoron sendet jetzt darüber. Reagiert dein Licht?')}`
        : t('Nichts gefunden. Bitte „Diagnose kopieren“ und schicken.'),
    );
  } catch (failure) {
    tell(failure instanceof Error ? failure.message : String(failure));
  }
  button.disabled = false;
  drawStatus();
}

export const paneConn: Pane = (pane, settings) => {
  const { iface } = settings;
  const box = (id: string) => pane.querySelector(`#${id}`) as HTMLElement;
  render(pane, view(settings));
  drawOutputLine();
  drawMonitor();
  handleActions(pane, {
    interface: ({ argument }) => chooseInterface(argument as LightInterface, settings),
    host: picks((host) => {
      iface.host = host.trim();
    }),
    universe: counts((universe) => {
      iface.universe = universe;
    }),
    unis: picks((count) => {
      settings.unis = Number(count);
    }),
    rate: picks((rate) => {
      settings.rate = Number(rate);
    }),
    find: () =>
      findNodes(box('liNodes'), (address) => {
        iface.host = address;
        save();
        drawPane();
      }),
    connect: () => connectAdapter(iface.type, box('liPorts')),
    probe: ({ element }) => void probe(element as HTMLButtonElement, box('liProbe')),
    async diagnosis({ element }) {
      const report = lightDiagnosis();
      if (await copy(report)) element.textContent = `✓ ${t('Kopiert – einfach in den Chat einfügen')}`;
      // To be copied by hand, which a button's text can't be.
      else element.replaceWith(create(html`<pre class="li-report selectable">${report}</pre>`));
    },
    save: saveSetup,
    load: chooseSetup,
  });
};
