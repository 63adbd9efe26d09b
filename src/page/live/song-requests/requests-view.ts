/** The view "Streaming": wishes from the chats, what becomes of them, and the rules of the bot. */
import { page } from '../../core/page';
import { t } from '../../core/text';
import { waitingNote } from '../../ui/lists/waiting';
import { type ActionCall, handleActions, isSecondClick, once } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { microphoneIcon } from '../../ui/markup/icons';
import { html, type Markup, render } from '../../ui/markup/markup';
import { redraw, redrawParts, redrawText } from '../../ui/markup/redraw';
import { openStreamStudio } from '../stream-studio/stream-studio-window';
import { isDesktop } from '../streamer-mode/is-streamer';
import { type ChatAccount, connect, disconnect, resubscribe } from './chat-accounts';
import {
  drawOverlayLink,
  overlayCard,
  saveViewSettings,
  startOverlayCard,
  viewSettings,
} from './overlay-link';
import { type Platform, platformChip, platformProblems } from './platform-chips';
import { loadRequests } from './request-loading';
import { twitchIcon } from './request-parts';
import type { SongRequestState } from './request-records';
import { drawRequests, historyRow } from './request-rows';
import { askStream, songRequests } from './request-state';
import { act, type RowAction } from './row-actions';
import { changeRule, currentRules } from './rule-changes';
import { drawRulesForm, rulesSummary, takeRule } from './rules-form';

function noRequests({ kick, twitch }: SongRequestState, prefix: string): Markup {
  const isHeard = kick?.connected || twitch?.connected;
  return html`<div class="empty">${microphoneIcon}<h3>${t('Noch keine Wünsche.')}</h3><p>${
    isHeard
      ? t('Sobald jemand im Chat !sr … schreibt, taucht der Song hier auf.').replace('!sr', `${prefix}sr`)
      : t('Verbinde Kick oder Twitch – oder probier es mit einem Test-Wunsch aus.')
  }</p></div>`;
}

function botCard({ is_admin, twitch_configured, twitch_bot }: SongRequestState): Markup | false {
  if (!is_admin || !twitch_configured) return false;
  return html`<section class="card stack">
    <h3 class="line">${twitchIcon}${t('Kavoron-Bot (Admin)')}</h3>
    ${
      twitch_bot
        ? html`<p class="hint">${t('Kavoron antwortet in Twitch-Chats als')} <b class="no-i18n">${twitch_bot.name}</b>.</p>
          <button type="button" class="btn small secondary" data-click="disconnect bot">${t('Bot trennen')}</button>`
        : html`<p class="hint">${t('Ohne eigenes Bot-Konto antwortet Kavoron mit dem Namen des Streamers. Leg ein Twitch-Konto (z. B. „KavoronBot“) an und verbinde es hier – einmal für alle Streamer.')}</p>
          <button type="button" class="btn small" data-click="connect bot">${t('Kavoron-Bot verbinden')}</button>`
    }
  </section>`;
}

function drawList(state: SongRequestState): void {
  const { requests } = state;
  const { open = false, prefix = '!' } = currentRules();
  redrawText(byId('smCount'), requests.length > 0 ? String(requests.length) : '');
  byId('smClear').hidden = requests.length === 0;
  byId('smOpen', HTMLInputElement).checked = open;
  redrawText(byId('smOpenText'), t(open ? 'Wünsche sind offen' : 'Wünsche sind geschlossen'));
  redrawText(byId('smCommands'), ['sr', 'song', 'wl', 'oops'].map((command) => prefix + command).join(' '));
  drawRequests(byId('smRequests'), requests, songRequests().busy);
  redraw(byId('smNoRequests'), requests.length > 0 ? html`` : noRequests(state, prefix));
}

function drawHistory({ history = [] }: SongRequestState): void {
  byId('smHistory').hidden = history.length === 0;
  redrawText(byId('smHistoryTitle'), `${t('Verlauf')} (${history.length})`);
  redrawParts(byId('smHistoryRows'), () => history.map(historyRow));
}

function drawRules(state: SongRequestState): void {
  const { showSettings } = viewSettings;
  redrawText(byId('smRulesButton'), t(showSettings ? 'Zuklappen' : 'Anpassen'));
  byId('smRulesButton').ariaExpanded = String(showSettings);
  byId('smSummary').hidden = showSettings;
  byId('smRules').hidden = !showSettings;
  if (showSettings) drawRulesForm(byId('smRules'), state);
  else redrawText(byId('smSummary'), rulesSummary(state));
}

export function drawRequestsView(): void {
  const { found, problem } = songRequests();
  const isShown = found !== undefined && problem === undefined;
  byId('smFound').hidden = !isShown;
  redrawText(byId('smTitle'), problem === undefined ? t('Songwünsche aus dem Chat') : 'Streaming');
  redraw(byId('smWaiting'), isShown ? html`` : waitingNote(problem, t('Lädt …')));
  if (!isShown) return;
  const { prefix = '!' } = currentRules();
  redrawText(byId('smCommand'), `${prefix}sr`);
  redrawParts(byId('smPlatforms'), () => [platformChip(found, 'kick'), platformChip(found, 'twitch')]);
  redrawParts(byId('smWarnings'), () =>
    platformProblems(found).map((text) => html`<p class="hint error">${text}</p>`),
  );
  drawList(found);
  drawHistory(found);
  drawRules(found);
  redrawParts(byId('smBot'), () => [botCard(found)]);
  if (!isDesktop()) drawOverlayLink();
}

const phoneCard = html`<section class="card stack">
  <h3>📱 Am Handy steuern</h3>
  <p class="hint">Öffne Kavoron am Handy › Radio › Streaming (oder den On-Stream-Modus) und lass „Auf diesem Gerät abspielen“ aus. Dann nimmst du die Wünsche am Handy an, das Handy zeigt, was hier gerade läuft – und die Musik bleibt hier am PC.</p>
</section>`;

const streamStudioCard = html`<section class="card stack">
  <h3>OBS-Overlay</h3>
  <p class="hint">Schon im Stream-Studio-Overlay eingebaut (Inhalte › Songwünsche) – dein bestehendes Overlay zeigt „Wunsch von @…“, die nächsten Wünsche und den !sr-Hinweis. Nichts extra in OBS nötig.</p>
  <div><button type="button" class="btn small secondary" data-click="studio">Stream-Studio öffnen</button></div>
</section>`;

const markup = () => html`<h1 class="view-large-title" id="smTitle"></h1>
  <div id="smWaiting"></div>
  <div id="smFound" hidden>
    <header class="stack">
      <p class="muted sm-intro">Zuschauer schreiben <b class="no-i18n" id="smCommand"></b> <b>Interpret – Titel</b> (oder einen YouTube-Link). Kavoron sucht den Song, lädt ihn vor und legt ihn hier ab – du entscheidest, was läuft.</p>
      <div class="sm-platforms" id="smPlatforms"></div>
      <div id="smWarnings"></div>
    </header>
    <div class="sm-columns">
      <div class="stack">
        <section class="card stack">
          <div class="line">
            <h3>Wunschliste</h3><span class="badge no-i18n" id="smCount"></span>
            <button type="button" class="btn small quiet push" id="smClear" data-click="clear">Alle ablehnen</button>
          </div>
          <label class="option">
            <input type="checkbox" role="switch" class="switch" id="smOpen" data-change="open" />
            <span id="smOpenText"></span><span class="hint push">Chat: <code class="no-i18n" id="smCommands"></code></span>
          </label>
          <ol id="smRequests"></ol>
          <div id="smNoRequests"></div>
          <form class="line" data-submit="test">
            <input type="text" class="field" id="smTestText" maxlength="200" autocomplete="off" placeholder="Test-Wunsch, z. B. Tilda Quarzberg – Treppenhauslicht" aria-label="Test-Wunsch" />
            <button class="btn secondary" id="smTest">Testen</button>
          </form>
        </section>
        <details class="card" id="smHistory" hidden>
          <summary id="smHistoryTitle"></summary>
          <div id="smHistoryRows"></div>
        </details>
      </div>
      <aside>
        ${isDesktop() ? html`${phoneCard}${streamStudioCard}` : overlayCard()}
        <section class="card stack" id="smRulesCard">
          <div class="line">
            <h3>Regeln &amp; Bot</h3>
            <button type="button" class="btn small secondary push" id="smRulesButton" aria-controls="smRules" data-click="rules"></button>
          </div>
          <p class="hint no-i18n" id="smSummary"></p>
          <div id="smRules" hidden></div>
        </section>
        <div id="smBot"></div>
      </aside>
    </div>
  </div>`;

async function clear(): Promise<void> {
  const isWanted = await page.showConfirm(
    t('Alle offenen Wünsche werden abgelehnt und der Verlauf geleert.'),
    t('Wunschliste leeren?'),
  );
  if (!isWanted) return;
  const { ok, error } = await askStream('/api/stream/requests/clear', { json: {} });
  if (!ok) page.showToast(error ?? t('Fehlgeschlagen'));
  await loadRequests();
}

async function test(): Promise<void> {
  const field = byId('smTestText', HTMLInputElement);
  const text = field.value.trim();
  if (!text) {
    field.focus();
    return;
  }
  const { ok, error } = await askStream('/api/stream/test', { json: { text, viewer: 'Test' } });
  if (!ok) {
    page.showToast(error ?? t('Test fehlgeschlagen'));
    return;
  }
  // Somebody may be writing the next one already.
  if (field.value.trim() === text) field.value = '';
  await loadRequests();
}

/** A row that goes away leaves its place to the next one. */
const rowAction = (action: RowAction) => (call: ActionCall) => {
  if (!isSecondClick(call)) void act(call.index, action);
};

export function buildRequestsView(view: HTMLElement): void {
  render(view, markup());
  if (!isDesktop()) startOverlayCard();
  // What the server has made of a value shows once its field is left.
  byId('smRules').addEventListener('focusout', () => setTimeout(drawRequestsView));
  handleActions(view, {
    connect: (call) => void once(call, () => connect(call.argument as ChatAccount)),
    disconnect: ({ argument }) => void disconnect(argument as ChatAccount),
    resubscribe: (call) => void once(call, () => resubscribe(call.argument as Platform)),
    next: rowAction('next'),
    end: rowAction('end'),
    reject: rowAction('reject'),
    retry(call) {
      // Without a request it is the whole list that didn't come.
      if (call.argument) rowAction('retry')(call);
      else void loadRequests(true);
    },
    clear: () => void clear(),
    test({ event }) {
      event.preventDefault();
      void once({ element: byId('smTest') }, test);
    },
    open: ({ element }) => changeRule('open', element instanceof HTMLInputElement && element.checked),
    rule: ({ element, argument }) => takeRule(element, argument),
    rules() {
      saveViewSettings({ showSettings: !viewSettings.showSettings });
      drawRequestsView();
    },
    studio: () => openStreamStudio('content'),
  });
}
