/** The mixer: a slider and a meter for each channel, below those of what the audience hears. */
import { t } from '../../../core/text';
import { byId } from '../../../ui/markup/elements';
import { html, render } from '../../../ui/markup/markup';
import { redrawText } from '../../../ui/markup/redraw';
import { addManagerActions, onManager } from '../manager-events';
import { cfg, saveCfg } from '../manager-settings';
import { screenLoopback } from '../manager-state';
import { applyMix, CHANNELS, type Channel, isChannelOn } from './broadcast-mixer';
import { dbPos, inDecibels, meter } from './level-meters';

const ROWS: Record<Channel, { name: string; max: number }> = {
  music: { name: 'Kavoron-Musik', max: 1.5 },
  mic: { name: 'Mikrofon', max: 2 },
  scr: { name: 'PC-Ton', max: 1.5 },
  line: { name: 'Audio-Eingang', max: 2 },
};
const MARKS = [-60, -48, -36, -24, -18, -12, -6, 0];

const percent = (level: number) => `${Math.round(level * 100)}%`;

const row = (channel: Channel) => html`
  <div class="oam-channel" id="oamRow-${channel}">
    <label for="oamVol-${channel}">${ROWS[channel].name}</label>
    <input type="range" class="range" id="oamVol-${channel}" min="0" max="${ROWS[channel].max}" step="0.01"
      value="${cfg[`${channel}Vol`]}" aria-valuetext="${percent(cfg[`${channel}Vol`])}" data-input="volume ${channel}" />
    <output class="time no-i18n">${percent(cfg[`${channel}Vol`])}</output>
    ${meter(channel)}
  </div>`;

function renderMix(): void {
  for (const channel of CHANNELS) byId(`oamRow-${channel}`).classList.toggle('off', !isChannelOn(channel));
  byId('oamDouble').hidden = !screenLoopback();
}

export function startMixerPane(): void {
  render(
    byId('oamMix'),
    html`
      <div class="oam-master">
        <div class="line">
          <h3>Ausgang – das hören deine Zuschauer</h3>
          <span class="oam-limit push no-i18n" id="oamLimit"
            title="${t('Leuchtet rot, wenn es zu laut wird – der Begrenzer fängt die Spitzen ab.')}">LIMIT</span>
        </div>
        ${meter('master')}
        <div class="oam-scale no-i18n" aria-hidden="true">
          ${MARKS.map((db) => html`<span style="left:${(dbPos(db) * 100).toFixed(0)}%">${inDecibels(db)}</span>`)}
        </div>
      </div>
      ${CHANNELS.map(row)}
      <p class="oam-warning" id="oamDouble" hidden>Der PC-Ton enthält schon deine Kavoron-Musik – die Musik-Spur ist deshalb stumm, damit nichts doppelt läuft.</p>
      <p class="hint">Grün passt, Orange ist laut, Rot ist zu laut. Ideal: Ausgang meist im oberen Grün bzw. kurz im Orange, nie dauerhaft Rot.</p>`,
  );
  addManagerActions({
    volume({ element, argument }) {
      if (!(element instanceof HTMLInputElement)) return;
      cfg[`${argument as Channel}Vol`] = element.valueAsNumber;
      saveCfg();
      element.ariaValueText = percent(element.valueAsNumber);
      const output = element.nextElementSibling;
      if (output) redrawText(output, element.ariaValueText);
      applyMix();
    },
  });
  onManager('source', renderMix);
  renderMix();
}
