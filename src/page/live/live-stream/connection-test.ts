/** Measures the line to the server, as a broadcast would use it. */
import './connection-test.css';
import { page } from '../../core/page';
import { t, tf } from '../../core/text';
import { handleActions } from '../../ui/markup/actions';
import { create, html } from '../../ui/markup/markup';
import { openOverlay } from '../../ui/overlays/overlays';
import type { BroadcastDesk } from './broadcast-desk';
import { formatRate, need, type Quality } from './stream-quality';

export interface Connection {
  /** Mbit/s. */
  mbit: number;
  /** The highest quality that it carries. */
  best: Quality | null;
  /** The server runs on its slow development web server. */
  devServer: boolean;
}

const QUALITIES: readonly Quality[] = ['1080', '720', '480'];
/** In milliseconds. What takes longer is too slow for any broadcast, and nobody should wait for the rest. */
const LONGEST_TEST = 20_000;
/** Below this, users wonder: their own line is often faster. */
const FAST = 20;

async function measure(desk: BroadcastDesk, mebibytes: number) {
  const size = Math.round(mebibytes * 2 ** 20);
  const startedAt = performance.now();
  const reply = await desk.ask<{ server: string }>('/api/onair/speedtest', {
    bytes: new ArrayBuffer(size),
    headers: { 'Content-Type': 'application/octet-stream' },
    timeLimit: LONGEST_TEST,
  });
  const passed = performance.now() - startedAt;
  return { reply, isTooSlow: !reply.ok && passed >= LONGEST_TEST, mbit: (size * 8) / 1000 / passed };
}

/** `mebibytes` are sent. With `show` the user is told the result; null means that there is none. */
export async function netTest(desk: BroadcastDesk, show: boolean, mebibytes = 3): Promise<Connection | null> {
  const button = desk.testButton();
  if (button) {
    button.disabled = true;
    button.textContent = t('Teste …');
  }
  const { reply, isTooSlow, mbit } = await measure(desk, mebibytes);
  if (button) {
    button.disabled = false;
    button.textContent = t('Verbindung testen');
  }
  if (!reply.ok && !isTooSlow) {
    if (show) page.showToast(t(reply.error ?? 'Server-Update nötig (kavoron_onair)'));
    return null;
  }
  const server = String(reply.server ?? '').toLowerCase();
  const connection = {
    mbit,
    best: QUALITIES.find((quality) => need(quality, desk.cfg) <= mbit) ?? null,
    devServer: server.includes('werkzeug') && !server.includes('waitress'),
  };
  if (show) showConnection(desk, connection);
  return connection;
}

function showConnection(desk: BroadcastDesk, { mbit, best, devServer }: Connection): void {
  const { cfg } = desk;
  const isOther = best !== null && best !== cfg.quality;
  const verdict = best
    ? html`${t('Reicht für')} <b>${best}p</b> ${isOther ? `– ${t('eingestellt ist')} ${cfg.quality}p.` : '✓'}`
    : t('Das reicht nicht einmal für 480p.');
  const needs = QUALITIES.toReversed().map((quality) => `${quality}p ${formatRate(need(quality, cfg))}`);
  const heading = t('Verbindung zum Kavoron-Server');
  const dialog = create(
    html`<div class="modal" aria-label="${heading}"><div class="modal-box net-test">
      <h3>${heading}</h3>
      <p class="net-speed ${!best && 'low'}">${formatRate(mbit)} Mbit/s</p>
      <p>${verdict}<br />${tf('Gebraucht werden etwa: {0} Mbit/s', needs.join(' · '))}</p>
      ${devServer && html`<p class="net-warning">${t('Auf dem Kavoron-Server läuft noch der langsame Flask-Testserver. Bitte dort einmal „pip install waitress“ ausführen und den Server neu starten – das macht Uploads deutlich schneller.')}</p>`}
      ${mbit < FAST && html`<p class="net-note">${t('Dein Internet kann schneller sein als die Strecke zum Kavoron-Server – gemessen wird genau diese Strecke.')}</p>`}
      <div class="modal-actions">
        ${isOther && html`<button type="button" class="btn secondary" data-click="adopt">${tf('{0}p übernehmen', best)}</button>`}
        <button type="button" class="btn" data-click="close">OK</button>
      </div>
    </div></div>`,
  );
  const close = openOverlay(dialog, () => close(), { focus: dialog.querySelector('.btn:last-child') });
  handleActions(dialog, {
    close: () => close(),
    adopt() {
      close();
      // A broadcast may have begun meanwhile, and keeps its size.
      if (!best || desk.isLive()) return;
      cfg.quality = best;
      desk.applyQuality();
    },
  });
}
