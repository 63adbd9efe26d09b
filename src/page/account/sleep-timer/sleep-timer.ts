/** Fades the music out after a while, or with the end of the song: the fullscreen player's moon, and its menu. */
import './sleep-timer.css';
import { formatTime, t, tf } from '../../core/text';
import { addFullscreenButton } from '../../player/fullscreen/fullscreen-buttons';
import { iconButton } from '../../ui/controls/icon-button';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { moonIcon } from '../../ui/markup/icons';
import { append, create, html, render } from '../../ui/markup/markup';
import { redrawText } from '../../ui/markup/redraw';
import { openMenu } from '../../ui/overlays/menu';
import { onCountdown, remaining, ST, start, stop } from './sleep-countdown';

const MINUTES = [5, 15, 30, 45, 60, 90];
const GAP = 10;
const MARGIN = 8;

/** "4:59", and from an hour on "1:30 h", where minutes take the place of seconds. */
function fmt(left: number): string {
  const seconds = Math.ceil(left);
  return seconds < 3600 ? formatTime(seconds * 1000) : `${formatTime((seconds / 60) * 1000)} h`;
}

/** The button and the open menu show how long the music still plays. */
function paint(): void {
  const button = byId('fsSleepBtn');
  const isRunning = ST.mode !== null;
  button.classList.toggle('on', isRunning);
  const badge = button.querySelector('.zt-t');
  if (!isRunning) badge?.remove();
  else if (!badge) append(button, html`<span class="zt-t no-i18n"></span>`);
  paintTime();
}

function paintTime(): void {
  const isSong = ST.mode === 'song';
  const time = fmt(remaining());
  const badge = document.querySelector('#fsSleepBtn > .zt-t');
  if (badge) redrawText(badge, isSong ? '♪' : time);
  const line = document.getElementById('ztLeft');
  if (line) redrawText(line, isSong ? t('Stoppt am Ende dieses Songs') : tf('Stoppt in {0}', time));
}

function createMenu(): HTMLElement {
  const menu = create(html`<div class="menu main-only" id="ztMenu" aria-label="${t('Schlaf-Timer')}"></div>`);
  document.body.append(menu);
  handleActions(menu, {
    minutes: ({ index }) => start(index),
    song: () => start('song'),
    off: stop,
  });
  return menu;
}

function openSleepMenu(button: HTMLElement): void {
  const menu = document.getElementById('ztMenu') ?? createMenu();
  const isRunning = ST.mode !== null;
  render(
    menu,
    html`<h3 class="label">${t('Schlaf-Timer')}</h3>
      ${isRunning && html`<p class="hint" id="ztLeft"></p>`}
      <div class="zt-grid">${MINUTES.map(
        (minutes) =>
          html`<button type="button" class="menu-item" data-click="minutes ${minutes}">${tf('{0} Min.', minutes)}</button>`,
      )}</div>
      <button type="button" class="menu-item" data-click="minutes 120"><bdi>2 ${t('Stunden')}</bdi></button>
      <button type="button" class="menu-item" data-click="song">${t('Ende des Songs')}</button>
      ${isRunning && html`<button type="button" class="menu-item danger" data-click="off">${t('Timer ausschalten')}</button>`}`,
  );
  paintTime();
  const { left, width, top, bottom } = button.getBoundingClientRect();
  const above = top - GAP - menu.offsetHeight;
  openMenu(menu, left + width / 2 - menu.offsetWidth / 2, above > MARGIN ? above : bottom + GAP);
}

export function startSleepTimer(): void {
  const button = iconButton('fsSleepBtn', 'Schlaf-Timer', moonIcon, () => openSleepMenu(button));
  addFullscreenButton(button, 20);
  onCountdown(paint);
  window.KavoronZeit = { sleep: start, stopSleep: stop, remaining, _ST: ST };
}
