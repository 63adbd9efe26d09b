/** What surrounds a recording's picture: whose set it is, what can be done with it, and its songs. */
import { joinFacts, t, tf } from '../../core/text';
import { linkIcon } from '../../ui/markup/icons';
import { html, type Markup } from '../../ui/markup/markup';
import { redraw, redrawText } from '../../ui/markup/redraw';
import { avatarMarkup, closeIcon, formatDuration, pictureLayer, unlinkIcon } from '../on-air/on-air-parts';
import { formatDate, type RecordingEntry, type RecordingTrack } from '../on-air/recording-cards';
import { audioOnlyButton, shrinkButton } from './player-frame';

/** Lies beneath the picture, for sound alone. */
export const stillMarkup = (): Markup => html`<span class="oa-still"></span>`;

export const partsMarkup = (): Markup => html`<header>
    <button type="button" class="icon-btn" data-click="close" title="${t('Schließen')}">${closeIcon}</button>
    <span class="oa-who"></span>
    <span class="row-text no-i18n"><b class="row-title"></b><span class="row-sub"></span></span>
    <span class="line oa-actions"></span>
    ${audioOnlyButton()}${shrinkButton()}
  </header>
  <aside><h3 class="label">${t('Gespielte Songs')}</h3><div class="oa-tracks"></div></aside>`;

const trackRow = ({ t: at, title, artist }: RecordingTrack, index: number) =>
  html`<button type="button" class="row" data-click="track ${index}">
    <span class="oa-at">${formatDuration(at)}</span>
    <span class="row-text no-i18n"><span class="row-title">${title}</span><span class="row-sub">${artist}</span></span>
  </button>`;

const partOf = (player: HTMLElement, selector: string) => player.querySelector(selector) as HTMLElement;

export function drawRecording(player: HTMLElement, recording: RecordingEntry): void {
  const { title, dj, started, duration, views = 0, thumb, tracks = [] } = recording;
  redraw(partOf(player, '.oa-who'), dj ? avatarMarkup(dj) : html``);
  redrawText(partOf(player, 'header .row-title'), title);
  const facts = [dj?.name, formatDate(started), formatDuration(duration), tf('{0} Aufrufe', views)];
  redrawText(partOf(player, 'header .row-sub'), joinFacts(...facts));
  redraw(partOf(player, '.oa-still'), html`${pictureLayer(thumb)}`);
  const noTracks = html`<p class="hint">${t('Für dieses Set gibt es keine Songliste.')}</p>`;
  redraw(partOf(player, '.oa-tracks'), tracks.length > 0 ? html`${tracks.map(trackRow)}` : noTracks);
  drawActions(player, recording);
}

export function drawActions(player: HTMLElement, { id, mine, shared, dj }: RecordingEntry): void {
  const share = (text: string) =>
    html`<button type="button" class="btn small secondary" data-click="vshare ${id}">${linkIcon}${t(text)}</button>`;
  const actions = partOf(player, '.oa-actions');
  const hadKeyboard = actions.contains(document.activeElement);
  redraw(
    actions,
    html`${shared ? share('Link teilen') : mine && share('Teilen')}
      ${mine && shared && html`<button type="button" class="icon-btn small" data-click="vunshare ${id}" title="${t('Link zurückziehen')}">${unlinkIcon}</button>`}
      ${!mine && dj && html`<button type="button" class="btn small secondary" data-click="profile">${t('DJ-Profil')}</button>`}`,
  );
  if (hadKeyboard) actions.querySelector('button')?.focus();
}

/** Marks the song that plays; with -1 it is none. */
export function markTrack(player: HTMLElement, track: number): void {
  for (const [index, row] of [...partOf(player, '.oa-tracks').children].entries()) {
    row.classList.toggle('playing', index === track);
    if (index === track) row.scrollIntoView({ behavior: 'smooth', block: 'nearest' });
  }
}
