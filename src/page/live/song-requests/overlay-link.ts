/** The overlay that the server hosts for streamers who use the web player: its secret address, and how it shall look. */
import { assign } from '../../../shared/assign';
import { page } from '../../core/page';
import { readSettings, writeJson } from '../../core/storage';
import { t } from '../../core/text';
import { copy } from '../../ui/controls/clipboard';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { html, type Markup, webAddress } from '../../ui/markup/markup';
import { redrawText } from '../../ui/markup/redraw';
import { askStream, songRequests } from './request-state';

const KEY = 'kavoron_stream_ui';

/** What the view keeps over restarts. */
export const viewSettings = readSettings(KEY, {
  /** Whether the rules' form is open. */
  showSettings: false,
  ovView: 'voll',
  ovPos: 'links',
  ovColor: '',
});

export function saveViewSettings(changes: Partial<typeof viewSettings>): void {
  assign(viewSettings, changes);
  writeJson(KEY, viewSettings);
}

export function overlayLink(address: string, { ovView, ovPos, ovColor } = viewSettings): string {
  const query = new URLSearchParams();
  if (ovView !== 'voll') query.set('ansicht', ovView);
  if (ovPos !== 'links') query.set('pos', ovPos);
  const color = String(ovColor).replace(/[^\da-f]/gi, '');
  if (color.length === 3 || color.length === 6) query.set('akzent', color);
  return query.size > 0 ? `${address}?${query}` : address;
}

export const overlayCard = (): Markup => html`<section class="card stack" id="smOverlay">
    <h3>OBS-Overlay</h3>
    <p class="hint">In OBS: Quellen › + › Browser, diesen Link einfügen, Größe 520 × 360. Zeigt „Jetzt läuft · Wunsch von @…“ und die nächsten Wünsche.</p>
    <button type="button" class="field sm-link hidden no-i18n" id="smLink" title="${t('Klicken zum Anzeigen')}" data-click="show"></button>
    <div class="sm-look">
      <select class="field" id="smLookView" aria-label="Ansicht" data-change="view">
        <option value="voll">${t('Alles')}</option><option value="kompakt">${t('Nur „Jetzt läuft“')}</option><option value="wunsch">${t('Nur Wünsche')}</option>
      </select>
      <select class="field" id="smLookPlace" aria-label="Position" data-change="place">
        <option value="links">${t('Unten links')}</option><option value="rechts">${t('Unten rechts')}</option>
      </select>
      <input type="text" class="field no-i18n" aria-label="${t('Akzent')}" placeholder="${t('Akzent')} #00d9ff" maxlength="9" value="${viewSettings.ovColor}" data-change="color" />
    </div>
    <div class="line wrap">
      <button type="button" class="btn small" data-click="copy">Link kopieren</button>
      <button type="button" class="btn small secondary" data-click="open">Vorschau</button>
      <button type="button" class="btn small quiet" title="Alter Link funktioniert danach nicht mehr" data-click="renew">Neuer Link</button>
    </div>
    <p class="hint">Der Link ist geheim – nicht im Stream zeigen. Bei Bedarf „Neuer Link“.</p>
  </section>`;

const currentLink = () => overlayLink(songRequests().found?.overlay_url ?? '');

export function drawOverlayLink(): void {
  redrawText(byId('smLink'), currentLink());
}

function showLink(isShown: boolean): void {
  byId('smLink').classList.toggle('hidden', !isShown);
}

async function copyLink(): Promise<void> {
  if (await copy(currentLink())) {
    page.showToast(t('Overlay-Link kopiert – in OBS als Browser-Quelle einfügen'));
    return;
  }
  showLink(true);
  page.showToast(t('Kopieren nicht möglich – Link markieren und kopieren'));
}

async function renew(): Promise<void> {
  const isWanted = await page.showConfirm(
    t('Der alte Link in OBS funktioniert danach nicht mehr.'),
    t('Neuen Overlay-Link erstellen?'),
  );
  if (!isWanted) return;
  const { found } = songRequests();
  const { ok, overlay_url } = await askStream<{ overlay_url: string }>('/api/stream/overlay/renew', {
    json: {},
  });
  if (!ok || !overlay_url || !found) return;
  found.overlay_url = overlay_url;
  drawOverlayLink();
  page.showToast(t('Neuer Link – in OBS ersetzen'));
}

export function startOverlayCard(): void {
  byId('smLookView', HTMLSelectElement).value = viewSettings.ovView;
  byId('smLookPlace', HTMLSelectElement).value = viewSettings.ovPos;
  const choose = (name: 'ovView' | 'ovPos' | 'ovColor', element: HTMLElement) => {
    if (!(element instanceof HTMLSelectElement || element instanceof HTMLInputElement)) return;
    saveViewSettings({ [name]: element.value.trim() });
    drawOverlayLink();
  };
  handleActions(byId('smOverlay'), {
    show: () => showLink(byId('smLink').classList.contains('hidden')),
    view: ({ element }) => choose('ovView', element),
    place: ({ element }) => choose('ovPos', element),
    color: ({ element }) => choose('ovColor', element),
    copy: copyLink,
    open() {
      const address = webAddress(currentLink());
      if (address) window.open(address, '_blank', 'noopener');
    },
    renew,
  });
}
