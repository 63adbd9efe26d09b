/** The party of the open list: what plays, who listens, and the buttons of guests and host. */
import { formatTime, isolated, joinFacts, t, tf } from '../../core/text';
import { hueOf } from '../../ui/lists/covers';
import { nextIcon, noteIcon, pauseIcon, playIcon, signOutIcon } from '../../ui/markup/icons';
import { html, type Markup } from '../../ui/markup/markup';
import { redrawParts, redrawText } from '../../ui/markup/redraw';
import { mediaAddress } from './list-requests';
import { faceRow } from './member-faces';
import type { Member, PartyState, PartyTrack } from './shared-list-records';
import { sharedAudioEl } from './shared-player';
import { titleOf } from './song-names';

const MOST_FACES = 8;

const invitation = (): Markup => html`<div class="gp-party idle">
  <span class="gp-emoji">🎉</span>
  <div class="gp-song"><h2>${t('Listening-Party')}</h2>
    <p class="hint">${t('Alle hören synchron dasselbe – als Nächstes kommt immer der Song mit den meisten Stimmen.')}</p></div>
  <button type="button" class="btn" data-click="party-start">${t('Party starten')}</button>
</div>`;

const pictureOf = ({ art }: PartyTrack) =>
  art && html`<img src="${mediaAddress(art)}" alt="" loading="lazy" draggable="false" />`;

function songView(track: PartyTrack): Markup {
  const { artist, added_by_name: by } = track;
  return html`<h2 class="no-i18n cut">${titleOf(track)}</h2>
    <p class="no-i18n cut">${joinFacts(artist, by && `${t('von')} ${by}`)}</p>`;
}

const progress = ({ duration }: PartyTrack) => html`<div class="gp-progress no-i18n">
  <span>0:00</span><div class="progress"></div><span>${formatTime(duration * 1000)}</span></div>`;

function buttons({ is_host: isHost, playing }: PartyState, takesPart: boolean): Markup {
  if (!takesPart) {
    return html`<button type="button" class="btn" data-click="party-join">${t('Mitfeiern')}</button>`;
  }
  return html`${
    isHost &&
    html`<button type="button" class="play-btn small" data-click="party-toggle" title="${playing ? t('Pause') : t('Abspielen')}">${playing ? pauseIcon : playIcon}</button>
      <button type="button" class="btn secondary small" data-click="party-next">${nextIcon}${t('Nächster')}</button>`
  }<button type="button" class="btn secondary small" data-click="party-leave">${signOutIcon}${t('Party verlassen')}</button>${
    isHost &&
    html`<button type="button" class="btn danger small" data-click="party-end">${t('Party beenden')}</button>`
  }`;
}

function liveView(party: PartyState, takesPart: boolean, members: readonly Member[]): Markup {
  const { track, next, listeners = [], host_name: host = '' } = party;
  const following = next && [titleOf(next), next.artist].filter(Boolean).map((part) => isolated(part ?? ''));
  return html`<div class="gp-party live" style="--hue:${hueOf(track ? titleOf(track) : '')}">
    <span class="gp-glow">${track && pictureOf(track)}</span>
    <span class="cover">${noteIcon}${track && pictureOf(track)}</span>
    <div class="gp-song">
      <div class="line"><span class="badge gp-live"><i></i>${t('Party läuft')}</span>
        <span class="hint cut">${tf('Gastgeber: {0}', host)} · ${tf('{0} hören zu', listeners.length)}</span></div>
      ${track && songView(track)}
      ${takesPart && track && progress(track)}
      ${following && html`<p class="hint cut">${t('Als Nächstes')}: <span class="no-i18n">${following.join(' – ')}</span></p>`}
    </div>
    <footer>${buttons(party, takesPart)}${faceRow(listeners, MOST_FACES, 28, members)}</footer>
  </div>`;
}

export function drawParty(
  box: HTMLElement,
  party: PartyState | undefined,
  takesPart: boolean,
  members: readonly Member[],
): void {
  redrawParts(box, () => [party?.live ? liveView(party, takesPart, members) : invitation()]);
  drawProgress(box);
}

/** How far the song is here. */
export function drawProgress(box: HTMLElement): void {
  const line = box.querySelector('.gp-progress');
  const bar = line?.querySelector<HTMLElement>('.progress');
  const { currentTime, duration } = sharedAudioEl;
  if (!line?.firstElementChild || !bar || !(duration > 0)) return;
  bar.style.setProperty('--at', String(Math.min(1, currentTime / duration)));
  redrawText(line.firstElementChild, formatTime(currentTime * 1000));
}
