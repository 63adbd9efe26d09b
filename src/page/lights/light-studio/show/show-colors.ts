/** The show's colours: those of the cover, a palette, or up to four of the user's own. */
import { t } from '../../../core/text';
import type { Action } from '../../../ui/markup/actions';
import { html, type Markup } from '../../../ui/markup/markup';
import { PALETTE_NAMES, PALETTES } from '../../light-core/palettes';
import { rig, save } from '../../light-show/show-rig';
import { check } from '../light-setting-rows';
import { drawPane, root } from '../light-studio-window';

const MOST = 4;
const ADDED = '#00e5ff';

const customColors = (): readonly string[] => rig.settings.custom.slice(0, MOST);
/** A setup from a file may hold anything in their place. */
const shown = (color: string) => (/^#[\da-f]{6}$/i.test(color) ? color : '#000000');
const swatches = (colors: readonly string[]): Markup =>
  html`${colors.map((color) => html`<i style="background:${shown(color)}"></i>`)}`;

function ownColors(): Markup {
  const colors = customColors();
  return html`<div class="li-row"><span>${t('Eigene Farben')}</span><span class="line">
    ${colors.map((color, index) => html`<input type="color" class="li-color" value="${shown(color)}" data-input="ownColor ${index}" aria-label="${t('Eigene Farben')} ${index + 1}" />`)}
    ${colors.length < MOST && html`<button type="button" class="icon-btn small" data-click="moreColors" aria-label="${t('Farbe hinzufügen')}">+</button>`}
    ${colors.length > 1 && html`<button type="button" class="icon-btn small" data-click="fewerColors" aria-label="${t('Farbe entfernen')}">−</button>`}
  </span></div>`;
}

export function colorRows(): Markup {
  const { settings } = rig;
  const palette = (name: string, colors: Markup, title: string) =>
    html`<button type="button" class="li-palette ${settings.palette === name && 'on'}" aria-pressed="${String(settings.palette === name)}" data-click="palette ${name}" title="${title}">${colors}</button>`;
  return html`<div class="li-box">
    ${check('liArt', 'Farben vom Cover', settings.artColors, 'Die Lichtfarben passen sich dem Albumcover an')}
    <div class="li-palettes" ${settings.artColors && html`inert`}>
      ${Object.entries(PALETTES).map(([name, colors]) => palette(name, swatches(colors), t(PALETTE_NAMES[name] ?? name)))}
      ${palette('custom', html`${swatches(customColors())}<span>✎</span>`, t('Eigene Farben'))}
    </div>
    ${settings.palette === 'custom' && ownColors()}
  </div>`;
}

function setCustom(colors: readonly string[]): void {
  rig.settings.custom = [...colors];
  save();
  drawPane();
}

export const colorActions: Readonly<Record<string, Action>> = {
  liArt({ element }) {
    rig.settings.artColors = (element as HTMLInputElement).checked;
    // The song that plays is taken up anew, with its cover.
    rig.music.track = '';
    save();
    drawPane();
  },
  palette({ argument }) {
    rig.settings.palette = argument;
    save();
    drawPane();
  },
  ownColor({ element, index }) {
    const { value } = element as HTMLInputElement;
    rig.settings.custom[index] = value;
    save();
    const swatch = root.querySelectorAll<HTMLElement>('[data-click="palette custom"] > i')[index];
    if (swatch) swatch.style.background = value;
  },
  moreColors: () => setCustom([...customColors(), ADDED]),
  fewerColors: () => setCustom(customColors().slice(0, -1)),
};
