/** What stands in the studio's place while OBS sends: how the broadcast is doing, and what OBS has to know. */
import './obs-panel.css';
import { state } from '../../../core/page';
import { grouped, t } from '../../../core/text';
import { byId } from '../../../ui/markup/elements';
import { copyIcon, refreshIcon } from '../../../ui/markup/icons';
import { html, type Markup, render } from '../../../ui/markup/markup';
import { redraw, redrawParts, redrawText } from '../../../ui/markup/redraw';
import { formatDuration } from '../../on-air/on-air-parts';
import { cfg } from '../manager-settings';
import { hasFewKeyFrames, isTooFast, obsRec, problemsOf, rounded, shortFormat } from './obs-figures';
import { type ObsBroadcast, type ObsStatusReply, obs } from './obs-status';

/** What the panel itself remembers. */
export const panel = {
  /** The stream key can be read. */
  show: false,
  /** What the line to the server carries, in Mbit/s. */
  net: null as number | null,
};

/**
 * Limits the width of a hidden key; a shorter one gets as many dots as it has characters.
 */
const MOST_DOTS = 28;

/**
 * Draws the frame once, with empty places that renderObs fills by their ids. The title field and
 * the switches belong to the frame, so later redraws don't replace them or what is typed there. It
 * uses `steps`, declared further down, and so can't be called before this module has been
 * evaluated.
 */
export function drawObsPanel(): void {
  render(
    byId('oamObs'),
    html`
      <p class="card hint" id="oamObsNote"></p>
      <div class="oam-main" id="oamObsPanel">
        <section class="card stack"><div id="oamObsState"></div><div class="stack" id="oamObsFigures"></div></section>
        <section class="card stack">
          <h3 class="label">Verbindung für OBS</h3>
          <div class="oam-connection">
            <span class="label">Server</span>
            <div class="line" id="oamObsServer"></div>
            <span class="label">Stream-Schlüssel</span>
            <div class="line" id="oamObsKey"></div>
          </div>
          <p class="hint">Der Stream-Schlüssel ist wie ein Passwort: Wer ihn hat, kann in deinem Namen senden. Nicht im Stream zeigen – bei Verdacht einfach neu erzeugen.</p>
          <label class="oam-connection"><span class="label">Set-Titel</span>
            <input class="field" id="oamObsTitle" maxlength="100" autocomplete="off" placeholder="Titel deines Sets" data-change="obstitle" /></label>
          <label class="option">
            <span>Song aus Kavoron einblenden
              <small class="hint">Zuschauer sehen Titel und Cover des Songs, der gerade in Kavoron läuft. Kavoron muss dafür offen bleiben.</small></span>
            <input type="checkbox" class="switch push" data-change="obssong" ${cfg.obsSong !== false && 'checked'} />
          </label>
        </section>
        <details class="card" id="oamObsHelp" open>
          <summary class="label">So stellst du OBS ein</summary>
          ${steps}
        </details>
      </div>`,
  );
}

/**
 * Has to stand above `steps`, which calls it while the module loads. The value is marked no-i18n,
 * as it must read just as it does in OBS.
 */
const setting = (name: string, value: Markup | string, note = '') =>
  html`<li><span>${name}</span> <b class="no-i18n">${value}</b>${note !== '' && html` <span class="hint">${note}</span>`}</li>`;

/**
 * Built once at load and the same for everybody. What depends on the measured line, the bitrate
 * and the button's label, stays empty here until renderObs writes it.
 */
const steps = html`
  <ol class="oam-steps">
    <li><h4>Einstellungen › Stream</h4>
      <p>Dienst „Benutzerdefiniert …“, dann Server und Stream-Schlüssel von oben einfügen.</p></li>
    <li><h4>Einstellungen › Ausgabe</h4>
      <p>Ausgabemodus „Erweitert“</p>
      <ul>
        ${setting('Encoder', 'NVIDIA NVENC H.264', 'AMD: „AMD HW H.264“, Intel: „QuickSync H.264“, sonst „x264“')}
        ${setting('Frequenzsteuerung', 'CBR')}
        ${setting('Bitrate', html`<span id="oamObsRate"></span>`)}
        ${setting('Keyframe-Intervall', '2 s')}
        ${setting('Profil', 'high')}
      </ul>
      <button type="button" class="btn small secondary" id="oamObsNet" data-click="obsnet"></button></li>
    <li><h4>Einstellungen › Video</h4>
      <ul>
        ${setting('Ausgabeauflösung', '1920×1080')}
        ${setting('FPS', '60', '(bei langsamem Upload 1280×720)')}
      </ul></li>
    <li><h4>Einstellungen › Audio</h4>
      <ul>
        ${setting('Abtastrate', '48 kHz')}
        ${setting('unter Ausgabe › Audio eine Bitrate von', '320')}
      </ul></li>
    <li><h4>Musik in OBS</h4>
      <p>Kavoron, Serato &amp; Co. über „Desktop-Audio“ oder gezielt per „Anwendungsaudioaufnahme“; ein DJ-Controller über „Audioeingabeaufnahme“ mit dem Master- bzw. Record-Kanal.</p></li>
  </ol>
  <p class="hint">Deine Zuschauer sehen genau dein OBS-Bild. Chat, Follower und Zuschauerzahl laufen wie gewohnt über Kavoron.</p>`;

/**
 * `dot` is the class that gives the dot its look: waits, sends, on, or empty for a plain one.
 */
const heading = (
  dot: string,
  title: Markup | string,
  text: Markup | string,
  buttons: Markup | false = false,
) => html`
  <div class="oam-obs-state">
    <div class="row-text"><b class="line"><i class="dot ${dot}"></i>${title}</b><span class="hint">${text}</span></div>
    ${buttons}
  </div>`;

/**
 * A lost connection to OBS outranks the audience: while reconnecting, the viewers aren't shown
 * even if the stream is ready. The time's span is left empty for showObsTime, so the seconds can
 * pass without this markup changing.
 */
function liveHeading({ reconnecting, ready, viewers }: ObsBroadcast): Markup {
  const audience = ready
    ? html`<span class="no-i18n">${grouped(viewers ?? 0)}</span> Zuschauer`
    : 'Server bereitet den Stream vor …';
  return heading(
    reconnecting ? 'waits' : 'sends',
    html`<span class="badge oam-live">Live</span> <span>über OBS</span> · <span class="time no-i18n" id="oamObsTime"></span>`,
    reconnecting ? 'OBS-Verbindung unterbrochen – warte auf OBS …' : audience,
    html`<span class="line">
      <button type="button" class="btn secondary" data-click="obswatch">Ansehen</button>
      <button type="button" class="btn oam-go" data-click="obsstop">■ Beenden</button>
    </span>`,
  );
}

/**
 * The order decides. A running OBS broadcast wins over everything, then a studio broadcast that is
 * in the way; whether the server can receive from OBS matters only when neither runs.
 */
function stateMarkup({ live, busy, ready }: Partial<ObsStatusReply>): Markup {
  if (live) return liveHeading(live);
  if (busy) {
    return heading(
      'waits',
      'Du bist gerade im Kavoron-Studio live',
      'Beende die Übertragung dort, bevor du mit OBS startest.',
    );
  }
  if (!ready) {
    return heading(
      '',
      'OBS-Empfang ist noch nicht eingerichtet',
      'Auf dem Kavoron-Server läuft der OBS-Empfang (MediaMTX) noch nicht. Der Server-Admin legt dafür mediamtx.exe in den Ordner „mediamtx“ neben kavoron_server und gibt Port 1935 frei – siehe LIES_MICH.',
    );
  }
  return heading(
    'on',
    'Bereit für OBS',
    'Trag Server und Stream-Schlüssel in OBS ein und klick dort auf „Stream starten“ – Kavoron erkennt das von selbst.',
  );
}

/**
 * Zero counts like a missing value for bitrate and segment: both show "…" until the server has
 * measured something.
 */
function figures(live: ObsBroadcast): Markup {
  const { video, audio, transcode, mbit, segment } = live;
  // Any length up to the limit of 3 reads as "2 s ✓", as the DJ needs to know only that the
  // setting is fine. A segment of 4.5 is over it and shows as "4,5 s", marked poor.
  const keyFrames = !segment ? '…' : hasFewKeyFrames(live) ? `${rounded(segment)} s` : '2 s ✓';
  // `full` is the server's own wording as a tooltip, since shortFormat drops details such as the
  // width. An undefined format falls back to the empty default.
  const figure = (name: string, value: string, look: string | false, full = '') =>
    html`<div title="${full}"><dt class="label">${name}</dt><dd class="no-i18n ${look}">${value}</dd></div>`;
  return html`
    <dl class="oam-figures">
      ${figure('Bild', shortFormat(video), transcode && 'poor', video)}
      ${figure('Ton', shortFormat(audio), false, audio)}
      ${figure('Bitrate', mbit ? `${rounded(mbit)} Mbit/s` : '…', isTooFast(live) && 'poor')}
      ${figure('Keyframe', keyFrames, Boolean(segment) && (hasFewKeyFrames(live) ? 'poor' : 'good'))}
    </dl>
    ${problemsOf(live).map((problem) => html`<p class="oam-warning">${problem}</p>`)}`;
}

/**
 * `what` becomes the action's argument, "server" or "key". The button carries no value itself, so
 * a hidden key isn't in the markup for it.
 */
const copyButton = (what: string) =>
  html`<button type="button" class="btn small secondary" data-click="obscopy ${what}">${copyIcon}Kopieren</button>`;

function drawConnection({ server = '', key = '' }: Partial<ObsStatusReply>): void {
  redraw(
    byId('oamObsServer'),
    html`<code class="selectable no-i18n">${server}</code>${copyButton('server')}`,
  );
  // While hidden, only the dots go into the page, not the key under some styling: 40 characters
  // give 28 dots, 15 give 15.
  const shown = panel.show ? key : '•'.repeat(Math.min(key.length, MOST_DOTS));
  redrawParts(byId('oamObsKey'), () => [
    html`<code class="no-i18n ${panel.show && 'selectable'}">${shown}</code>`,
    html`<button type="button" class="btn small secondary" data-click="obsshow">${panel.show ? 'Verbergen' : 'Anzeigen'}</button>`,
    copyButton('key'),
    html`<button type="button" class="icon-btn small" data-click="obsrenew" title="Neuen Schlüssel erzeugen">${refreshIcon}</button>`,
  ]);
}

/**
 * Whether the last drawing showed a broadcast, so that the help is opened or closed only when that
 * changes. It starts as false, which fits the help being drawn open.
 */
let wasLive = false;

/**
 * Runs with each beat, apart from renderObs, so that the time goes on between the server's
 * answers. The span exists only under a live heading, hence the check.
 */
export function showObsTime(): void {
  const time = document.getElementById('oamObsTime');
  const { d, skew } = obs;
  // In seconds; `skew` corrects this device's clock to the one that `started` was taken from. With
  // 1000 on the device, a skew of 5 and a start at 945, 60 seconds are shown.
  if (time && d?.live) redrawText(time, formatDuration(Date.now() / 1000 + skew - d.live.started));
}

/**
 * Draws everything that depends on the server's last answer, and can be called at any time: after
 * a poll, a click or a change of mode.
 */
export function renderObs(): void {
  const { d, err } = obs;
  // False means that there is nothing to say and the panel shows. An error appears only as long as
  // no answer has ever been kept in `d`; with one, the panel stays up and goes on showing that.
  const note = state.currentAuthUser ? !d && (err || 'Lädt …') : 'Bitte melde dich an, um live zu gehen.';
  byId('oamObsNote').hidden = note === false;
  byId('oamObsPanel').hidden = note !== false;
  redrawText(byId('oamObsNote'), t(note || ''));
  // Both are needed: someone signed out may still have an answer in `d`, which must not be drawn.
  if (!d || note !== false) return;
  redrawParts(byId('oamObsState'), () => [stateMarkup(d)]);
  // A heading that was just drawn has an empty time, which would otherwise stay blank until the
  // next beat.
  showObsTime();
  // Without a broadcast this clears the figures and warnings of the last one.
  redraw(byId('oamObsFigures'), d.live ? figures(d.live) : html``);
  drawConnection(d);
  redrawText(byId('oamObsRate'), `${obsRec(panel.net)} kbps`);
  const button = byId('oamObsNet', HTMLButtonElement);
  // A disabled button is measuring, and its label belongs to `measure` until that is done.
  if (!button.disabled) {
    redrawText(button, t(panel.net === null ? 'Bitrate für meine Leitung ermitteln' : 'Neu messen'));
  }
  const isLive = Boolean(d.live);
  // Who opens or closes it meanwhile keeps it so.
  if (isLive !== wasLive) byId('oamObsHelp', HTMLDetailsElement).open = !isLive;
  wasLive = isLive;
}
