/** The bars above and below a broadcast: whose it is, following the DJ, the volume, and what else shows. */
import { state } from '../../core/page';
import { grouped, t } from '../../core/text';
import { setPressed } from '../../ui/controls/pressed';
import { chatIcon, volumeOffIcon } from '../../ui/markup/icons';
import { html, type Markup } from '../../ui/markup/markup';
import { redraw, redrawText } from '../../ui/markup/redraw';
import { isOwnId } from '../on-air/directory';
import {
  avatarMarkup,
  backIcon,
  eyeIcon,
  fullscreenIcon,
  paintRange,
  volumeIcon,
} from '../on-air/on-air-parts';
import type { FaceDj } from './live-face';
import type { LiveSound } from './live-sound';
import { audioOnlyButton, shrinkButton } from './player-frame';

/** In milliseconds: so long they stay when the mouse rests. */
const BARS_STAY = 3000;

/**
 * Everything may be missing, as before the first answer: drawHead then shows no name, no title and
 * 0 viewers.
 */
export interface HeadFacts {
  dj?: FaceDj & { following?: boolean };
  title?: string;
  viewers?: number;
}

/**
 * Comes without an icon; drawVolume puts in the one that fits, and does so for every such button
 * within the player.
 */
export const muteButton = (): Markup =>
  html`<button type="button" class="icon-btn" data-click="mute" title="${t('Ton')}"></button>`;

/**
 * Only the frame: name, title, count and follow button stay empty until drawHead, slider and
 * percentage until drawVolume. Both find their places by these classes and data attributes, so a
 * renamed one breaks them.
 */
export const barsMarkup = (): Markup => html`<header class="oa-bar oa-top">
    <button type="button" class="icon-btn" data-click="close" title="${t('Zurück')}">${backIcon}</button>
    <span class="oa-who"></span>
    <span class="row-text no-i18n"><b class="row-title"><bdi></bdi> <span class="oa-tag">${t('Live')}</span></b><span class="row-sub"></span></span>
    <span class="oa-count" title="${t('Zuschauer')}">${eyeIcon}<b class="no-i18n"></b></span>
    ${audioOnlyButton()}${shrinkButton()}
    <button type="button" class="btn small" data-click="follow" hidden></button>
  </header>
  <footer class="oa-bar oa-bottom">
    <button type="button" class="btn small secondary oa-chat-switch" data-click="chat">${chatIcon}${t('Chat')}</button>
    <span class="oa-volume">
      ${muteButton()}
      <input type="range" class="range" min="0" max="1" step="0.01" aria-label="${t('Lautstärke')}" data-input="volume" />
      <span class="oa-percent no-i18n"></span>
    </span>
    <button type="button" class="icon-btn" data-click="fullscreen" title="${t('Vollbild')}">${fullscreenIcon}</button>
  </footer>`;

export function drawHead(player: HTMLElement, { dj, title = '', viewers = 0 }: HeadFacts): void {
  const part = (selector: string) => player.querySelector(selector) as HTMLElement;
  player.classList.toggle('known', dj !== undefined);
  redraw(part('.oa-who'), dj ? avatarMarkup(dj) : html``);
  redrawText(part('.oa-top bdi'), dj?.name ?? '');
  redrawText(part('.oa-top .row-sub'), title);
  redrawText(part('.oa-count > b'), grouped(viewers));
  const button = part('[data-click="follow"]');
  // Nobody to follow yet, nobody signed in who could follow, or the user's own broadcast: in each
  // case the button goes.
  button.hidden = !dj || !state.currentAuthUser || isOwnId(dj.id);
  // The comparison matters: with undefined as its second argument, toggle would flip the class at
  // each drawing instead of removing it.
  button.classList.toggle('secondary', dj?.following === true);
  redrawText(button, t(dj?.following ? '✓ Gefolgt' : '+ Folgen'));
}

/**
 * Call it after each change of volume or muting, since nothing here listens to the sound. The
 * volume runs from 0 to 1, like the slider: 0.9 becomes "90 %".
 */
export function drawVolume(player: HTMLElement, sound: LiveSound): void {
  const slider = player.querySelector('[data-input="volume"]') as HTMLInputElement;
  slider.valueAsNumber = sound.volume();
  paintRange(slider);
  const percent = `${Math.round(sound.volume() * 100)} %`;
  // Otherwise a screen reader would read out the slider's bare number, such as 0.9.
  slider.ariaValueText = percent;
  redrawText(player.querySelector('.oa-percent') as Element, percent);
  for (const button of player.querySelectorAll('[data-click="mute"]')) {
    redraw(button, sound.isMuted() ? volumeOffIcon : volumeIcon);
    setPressed(button, sound.isMuted(), 'muted');
  }
}

/** They lie over the picture, and go while the mouse rests. */
export function hideRestingBars(player: HTMLElement, closed: AbortSignal): void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  // Each movement starts the wait over: with movements at 0 and 2000 ms, the bars go at 5000 ms,
  // not at 3000.
  const show = () => {
    clearTimeout(timer);
    player.classList.remove('idle');
    timer = setTimeout(() => player.classList.add('idle'), BARS_STAY);
  };
  player.addEventListener('pointermove', show);
  player.addEventListener('keydown', show);
  // Keeps a wait that is still running from touching the player after it has closed.
  closed.addEventListener('abort', () => clearTimeout(timer));
  // Starts the first wait right away, so the bars also go when the mouse never moves.
  show();
}
