/** Which devices the broadcast uses, and how its picture is encoded. */
import { t } from '../../../core/text';
import { byId } from '../../../ui/markup/elements';
import { html, type Markup } from '../../../ui/markup/markup';
import { redraw } from '../../../ui/markup/redraw';
import { type Boost, formatRate, vbr } from '../../live-stream/stream-quality';
import { djSoftwareNote } from '../frame/manager-tips';
import { addManagerActions, onManager } from '../manager-events';
import { cfg, saveCfg } from '../manager-settings';
import { manager } from '../manager-state';
import { restartSrc } from './source-switches';

const BOOSTS: Record<Boost, string> = {
  normal: 'Normal',
  hoch: 'Hoch – schärfere Schrift',
  max: 'Maximal – braucht viel Upload',
};
/** The sources that follow a choice at once. */
const SOURCE_OF = { camId: 'cam', micId: 'mic', lineId: 'line' } as const;

const select = (key: string, label: string, options: Markup) => html`
  <label class="oam-field">
    <span class="label">${label}</span>
    <select class="field" name="${key}" data-change="device ${key}">${options}</select>
  </label>`;

const deviceSelect = (key: keyof typeof SOURCE_OF, label: string, own: string, devices: MediaDeviceInfo[]) =>
  select(
    key,
    label,
    html`<option value="">${t(own)}</option>${devices.map(
      ({ deviceId, label: name }) =>
        html`<option class="no-i18n" value="${deviceId}">${name || t('Gerät')}</option>`,
    )}`,
  );

function renderDev(): void {
  const { cams, mics } = manager.devices;
  const boosts = (Object.keys(BOOSTS) as Boost[]).map(
    (boost) =>
      html`<option value="${boost}">${t(BOOSTS[boost])} (${formatRate(vbr(cfg.quality, { ...cfg, boost }) / 1e6)} Mbit/s)</option>`,
  );
  const pane = byId('oamDev');
  redraw(
    pane,
    html`
      <div class="oam-fields">
        ${select('boost', 'Bildqualität', html`${boosts}`)}
        ${select(
          'enc',
          'Encoder',
          html`<option value="pro">${t('Grafikkarte direkt – wie OBS (empfohlen)')}</option><option value="rec">${t('Kompatibel – Browser-Aufnahme')}</option>`,
        )}
        ${deviceSelect('camId', 'Kamera', 'Standard-Kamera', cams)}
        ${deviceSelect('micId', 'Mikrofon', 'Standard-Mikrofon', mics)}
        ${deviceSelect('lineId', 'Audio-Eingang (z. B. Master/Record vom DJ-Controller)', 'Standard-Eingang', mics)}
      </div>
      <label class="option">
        <span>Echo- &amp; Rauschunterdrückung fürs Mikro
          <small class="hint">Aus lassen, wenn du mit Kopfhörern auflegst – klingt natürlicher.</small></span>
        <input type="checkbox" class="switch push" name="echo" data-change="echo" />
      </label>
      ${djSoftwareNote}`,
  );
  // Chosen afterwards, so that a choice alone draws nothing anew.
  const chosen: Record<string, unknown> = { boost: 'normal', enc: 'pro', ...cfg };
  for (const field of pane.querySelectorAll('select')) {
    field.value = String(chosen[field.name]);
    // The device isn't there at the moment.
    if (field.selectedIndex < 0) field.selectedIndex = 0;
  }
  const echo = pane.querySelector<HTMLInputElement>('[name="echo"]');
  if (echo) echo.checked = cfg.echo;
}

export function startDevicesPane(): void {
  addManagerActions({
    device({ element, argument }) {
      if (!(element instanceof HTMLSelectElement)) return;
      Object.assign(cfg, { [argument]: element.value });
      saveCfg();
      if (argument in SOURCE_OF) void restartSrc(SOURCE_OF[argument as keyof typeof SOURCE_OF]);
    },
    echo({ element }) {
      cfg.echo = element instanceof HTMLInputElement && element.checked;
      saveCfg();
      void restartSrc('mic');
    },
  });
  onManager('devices', renderDev);
  onManager('size', renderDev);
  renderDev();
}
