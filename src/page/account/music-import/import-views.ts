/** What the import's card shows from a first look at the songs to the end of the import. */
import { grouped, t, tf } from '../../core/text';
import { html, type Markup } from '../../ui/markup/markup';
import type { FoundPlaylist, ImportPreview, ImportResult } from './import-requests';

export type Target = 'playlist' | 'likes';

const LONGEST_NAME = 80;

export const songsText = (count: number) => tf(count === 1 ? '{0} Song' : '{0} Songs', count);

const cancel = html`<button type="button" class="btn quiet" data-click="cancel">Abbrechen</button>`;

export const waitingRows = html`<div class="skeleton im-waiting"></div><div class="skeleton im-waiting"></div>`;

export const progressView = html`<div class="im-progress">
  <b>Songs werden erkannt …</b>
  <p class="hint no-i18n" id="imCount"></p>
  <div class="progress" id="imBar" role="progressbar" aria-label="Songs werden erkannt …"></div>
</div>`;

/** The file's several playlists, one of which the user takes. */
export const choiceView = (playlists: readonly Partial<FoundPlaylist>[]): Markup =>
  html`<h3>Welche Playlist?</h3>
    <p class="hint no-i18n">${tf('{0} Playlisten in der Datei', playlists.length)}</p>
    <div class="im-rows">${playlists.map(
      ({ i = 0, name, count = 0 }) =>
        html`<div class="im-row"><span class="cover" aria-hidden="true">🎵</span>
          <span class="row-text no-i18n"><bdi class="row-title">${name}</bdi><span class="row-sub">${songsText(count)}</span></span>
          <button type="button" class="btn small secondary" data-click="pick ${i}">Auswählen</button></div>`,
    )}</div>
    <div class="im-buttons">${cancel}</div>`;

const targetChip = (target: Target, current: Target, text: string) =>
  html`<button type="button" class="chip ${target === current && 'on'}" data-click="target ${target}" aria-pressed="${String(target === current)}">${text}</button>`;

export function previewView(preview: Partial<ImportPreview>, target: Target): Markup {
  const { name, total = 0, sample = [], capped } = preview;
  const more = total - sample.length;
  return html`<div class="im-found">
      <div class="im-total"><b class="no-i18n">${grouped(total)}</b><span>Songs gefunden</span></div>
      <input class="field im-name no-i18n" id="imName" maxlength="${LONGEST_NAME}" value="${name}" title="${t('Name der Playlist')}" aria-label="${t('Name der Playlist')}" spellcheck="false" autocomplete="off" ${target === 'likes' && 'hidden'} />
    </div>
    <div class="tabs" id="imTargets">
      ${targetChip('playlist', target, '📁 Als neue Playlist')}${targetChip('likes', target, '♥ In meine Lieblingssongs')}
    </div>
    <ul class="im-sample no-i18n">
      ${sample.map((song) => html`<li class="cut"><bdi>${song}</bdi></li>`)}
      ${more > 0 && html`<li class="im-more">${tf('und {0} weitere', more)}</li>`}
    </ul>
    ${capped && html`<p class="im-capped">Es werden höchstens 2000 Songs auf einmal übernommen.</p>`}
    <div class="im-buttons">
      <button type="button" class="btn" data-click="start">Jetzt übernehmen</button>${cancel}
      <span class="hint push">Doppelte Songs werden übersprungen</span>
    </div>`;
}

function resultText({ likes, name = '', total = 0, added = 0 }: Partial<ImportResult>): string {
  const where = likes ? t('deinen Lieblingssongs') : `„${name}“`;
  const skipped = Math.max(0, total - added);
  const now = tf(added === 1 ? '{0} Song ist jetzt in {1}' : '{0} Songs sind jetzt in {1}', added, where);
  const before = skipped > 0 && tf(skipped === 1 ? '{0} war schon drin' : '{0} waren schon drin', skipped);
  return `${now}${before ? ` · ${before}` : ''}.`;
}

export function resultView(result: Partial<ImportResult>): Markup {
  const { likes, names = [] } = result;
  return html`<div class="im-result">
    <span aria-hidden="true">🎶</span>
    <h3>Fertig!</h3>
    <p class="no-i18n">${resultText(result)}</p>
    <div class="im-buttons">
      ${names.length > 0 && html`<button type="button" class="btn" data-click="play">▶ Abspielen</button>`}
      <button type="button" class="btn secondary" data-click="show">${likes ? 'Lieblingssongs öffnen' : 'Playlist öffnen'}</button>
    </div>
  </div>`;
}
