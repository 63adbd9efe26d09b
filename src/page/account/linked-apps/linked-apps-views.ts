/** What the card of the linked apps shows. */
import { isolated, joinFacts, pageLanguage, t, tf } from '../../core/text';
import { html, type Markup } from '../../ui/markup/markup';

export interface LinkedApp {
  id: number;
  /** The app's identifier, which stands in for a missing name. */
  app: string;
  name?: string;
  /** In Unix seconds. */
  created: number;
  /** Empty while the app has never used the link. */
  last_used?: number | null;
}

/** An app that asks to be linked. */
export interface LinkRequest {
  code: string;
  name: string;
  app: string;
}

export const nameOf = ({ name, app }: Pick<LinkedApp, 'name' | 'app'>) => name || app;

const MINUTE = 60;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

function dateOf(seconds: number): string {
  const date = new Date(seconds * 1000);
  if (!seconds || Number.isNaN(date.getTime())) return '';
  return date.toLocaleDateString(pageLanguage(), { day: '2-digit', month: '2-digit', year: 'numeric' });
}

export function lastUse(used: number | null | undefined, now = Date.now() / 1000): string {
  if (!used) return t('noch nicht benutzt');
  const ago = now - used;
  if (ago < 2 * MINUTE) return t('gerade eben benutzt');
  if (ago < HOUR) return tf('vor {0} Min. benutzt', Math.round(ago / MINUTE));
  if (ago < DAY) return tf('vor {0} Std. benutzt', Math.round(ago / HOUR));
  return tf('zuletzt benutzt am {0}', dateOf(used));
}

export const cardMarkup: Markup = html`
  <h3 class="label">Verknüpfte Apps</h3>
  <p class="hint">Andere Apps wie <b>Tarsiloo</b> können deine Musik steuern – Play/Pause, Titel wechseln, Lautstärke und Playlisten. Die App zeigt dir einen Code, den gibst du hier ein.</p>
  <form class="line" data-submit="peek" novalidate>
    <input class="field lk-code" id="lkCode" data-input="code" placeholder="ABCD-EFGH" aria-label="Code" autocomplete="off" autocapitalize="characters" spellcheck="false" />
    <button class="btn">Weiter</button>
  </form>
  <div id="lkAsk" role="status"></div>
  <p class="hint" id="lkMsg" role="status"></p>
  <ul id="lkList"></ul>`;

export const requestView = (request: LinkRequest): Markup => html`<div class="lk-ask">
  <b class="no-i18n">${tf('„{0}“ möchte Kavoron steuern', nameOf(request))}</b>
  <ul>
    <li>sehen, was gerade läuft (Titel, Cover, Gerät)</li>
    <li>Play/Pause, Weiter/Zurück, Spulen, Lautstärke</li>
    <li>deine Playlisten starten</li>
  </ul>
  <p class="hint">Kein Zugriff auf dein Konto, Passwort, Freunde oder Downloads. Du kannst die Verknüpfung jederzeit hier trennen.</p>
  <div class="line">
    <button type="button" class="btn" data-click="allow">Erlauben</button>
    <button type="button" class="btn secondary" data-click="deny">Ablehnen</button>
  </div>
</div>`;

const linkRow = (link: LinkedApp): Markup => html`<li class="lk-row">
  <span class="cover" aria-hidden="true">${link.app === 'tarsiloo' ? '🎮' : '🔗'}</span>
  <div class="row-text no-i18n">
    <b class="row-title">${isolated(nameOf(link))}</b>
    <span class="row-sub">${joinFacts(tf('verknüpft am {0}', dateOf(link.created)), lastUse(link.last_used))}</span>
  </div>
  <button type="button" class="btn secondary small" data-click="revoke ${link.id}">Trennen</button>
</li>`;

export const linkRows = (links: readonly LinkedApp[], problem: string): Markup =>
  html`${problem && html`<li class="hint error">${problem}</li>`}${links.map(linkRow)}`;
