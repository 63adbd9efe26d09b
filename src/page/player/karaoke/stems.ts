/** Whether the server holds the track's stems, what it says about making them, and how to ask for that. */
import type { TrackName } from '../../../shared/records';
import { page } from '../../core/page';
import { type Reply, route } from '../../core/request';
import { t, tf } from '../../core/text';
import { byId } from '../../ui/markup/elements';
import { clockIcon, refreshIcon, slidersIcon, stemsIcon, warningIcon } from '../../ui/markup/icons';
import { html, type Markup, render } from '../../ui/markup/markup';
import { engine } from './karaoke-engine';
import { askKaraoke, NO_MODULE } from './karaoke-server';
import { karaoke, type StemsStatus } from './karaoke-state';

export const loadStems = (track: TrackName) => askKaraoke<StemsStatus>(route`/api/stems?track=${track}`);

export async function requestStems(track: TrackName): Promise<Reply<StemsStatus>> {
  const reply = await askKaraoke<StemsStatus>('/api/stems/request', { json: { track } });
  if (!reply.ok) page.showToast(t(reply.error || NO_MODULE));
  return reply;
}

export const hasStems = () => karaoke.stems?.ok === true && karaoke.stems.state === 'done';

export const waitsForStems = () =>
  karaoke.stems?.ok === true && (karaoke.stems.state === 'queued' || karaoke.stems.state === 'working');

function waitingText({ state, helper, queue_pos: place }: Partial<StemsStatus>): string {
  if (state === 'working') return t('Der ZA-Roradu trennt den Song gerade in Spuren …');
  if (helper === 'online') {
    return tf('In der Warteschlange (Platz {0}) – der ZA-Roradu trennt gleich die Spuren …', place || 1);
  }
  return helper === 'old'
    ? t('Wartet auf den ZA-Roradu – bitte auf Version 1.2 aktualisieren (Kavoron_ZA_Roradu.zip)')
    : t('Wartet auf den ZA-Roradu – sobald er am PC läuft, wird der Song getrennt.');
}

function notice(status: Reply<StemsStatus> | null): Markup | null {
  if (engine.sound?.leader.ended && !karaoke.fromCurrent) {
    return html`<span>Song zu Ende</span><button type="button" class="btn small" data-click="again">${refreshIcon}Nochmal</button>`;
  }
  if (!status || hasStems()) return null;
  if (!status.ok) {
    return html`${warningIcon}<span>${t(status.error || NO_MODULE)}</span><button type="button" class="btn secondary small" data-click="retry">Nochmal versuchen</button>`;
  }
  if (waitsForStems()) {
    const sign = status.state === 'working' ? html`<i class="spinner"></i>` : clockIcon;
    return html`${sign}<span>${waitingText(status)}</span>`;
  }
  const failure =
    status.state === 'error' && status.error ? ` ${tf('(Letzter Versuch: {0})', t(status.error))}` : '';
  return html`${slidersIcon}<span>${t('Einfaches Karaoke: die Mitte wird ausgeblendet. Sauber getrennt (und Remix) mit dem ZA-Roradu.')}${failure}</span><button type="button" class="btn small" data-click="split">${stemsIcon}Spuren mit dem ZA-Roradu trennen</button>`;
}

const MODES = { stems: '4 Spuren (KI)', simple: 'Einfaches Karaoke' };

export function drawBanner(): void {
  const banner = byId('stBanner');
  const text = notice(karaoke.stems);
  banner.hidden = text === null;
  banner.classList.toggle('error', karaoke.stems?.ok === false);
  render(banner, text ?? html``);
  byId('stMode').textContent = engine.sound ? t(MODES[engine.sound.mode]) : '';
}
