/** How the broadcast's picture is laid out. */
import { setPressed } from '../../../ui/controls/pressed';
import { byId } from '../../../ui/markup/elements';
import { html, render } from '../../../ui/markup/markup';
import { addManagerActions, tellManager } from '../manager-events';
import { cfg, saveCfg } from '../manager-settings';

const CHOICES = [
  [
    'camPos',
    'Kamera-Position',
    { tl: '↖ Oben links', tr: '↗ Oben rechts', bl: '↙ Unten links', br: '↘ Unten rechts' },
  ],
  ['camSize', 'Größe', { s: 'Klein', m: 'Mittel', l: 'Groß' }],
  ['camShape', 'Form', { rect: 'Eckig', round: 'Abgerundet', circle: 'Kreis' }],
] as const;

const SWITCHES = [
  ['camMirror', 'Kamera spiegeln'],
  ['npBar', 'Aktuellen Song unten einblenden'],
  ['liveBadge', '„LIVE“-Abzeichen oben links'],
] as const;

const choice = ([key, label, values]: (typeof CHOICES)[number]) => html`
  <div class="oam-setting" role="group" aria-label="${label}">
    <span class="label">${label}</span>
    <div class="tabs">
      ${Object.entries(values).map(
        ([value, name]) =>
          html`<button type="button" class="chip" data-click="cfg ${key}:${value}">${name}</button>`,
      )}
    </div>
  </div>`;

function renderLayout(): void {
  for (const button of byId('oamLayout').querySelectorAll<HTMLElement>('.chip')) {
    const [key = '', value] = button.dataset['click']?.split(' ')[1]?.split(':') ?? [];
    setPressed(button, cfg[key as (typeof CHOICES)[number][0]] === value);
  }
}

export function startLayoutPane(): void {
  render(
    byId('oamLayout'),
    html`
      <p class="hint">Gilt, wenn Bildschirm und Kamera gleichzeitig an sind.</p>
      ${CHOICES.map(choice)}
      <div>
        ${SWITCHES.map(
          ([key, label]) => html`
            <label class="option">
              <span>${label}</span>
              <input type="checkbox" class="switch push" data-change="layout ${key}" ${cfg[key] && 'checked'} />
            </label>`,
        )}
      </div>`,
  );
  const changed = () => {
    saveCfg();
    renderLayout();
    tellManager('layout');
  };
  addManagerActions({
    cfg({ argument }) {
      const [key = '', value] = argument.split(':');
      Object.assign(cfg, { [key]: value });
      changed();
    },
    layout({ element, argument }) {
      Object.assign(cfg, { [argument]: element instanceof HTMLInputElement && element.checked });
      changed();
    },
  });
  renderLayout();
}
