/** In the top bar, both songs fly towards each other while they are mixed, and the new one takes the place. */
import './mix-flight.css';
import { stripExt } from '../../../shared/track-name';
import { isSeen } from '../../core/seen';
import { t } from '../../core/text';
import type { MixEvent } from '../../facades/dj';
import { COVER_SIZE } from '../../ui/lists/covers';
import { byId } from '../../ui/markup/elements';
import { noteIcon } from '../../ui/markup/icons';
import { create, html } from '../../ui/markup/markup';
import { showCovers } from './mix-covers';
import { showQuestion } from './mix-question';
import { mixTempos } from './mix-tempos';

/** In milliseconds. */
const FADE_IN = 300;
const FADE_OUT = 450;
const REST = 250;
/** In pixels, between the titles when they meet. */
const GAP = 6;
const EASE_IN = 'cubic-bezier(0.42, 0, 1, 1)';
const EASE_OUT = 'cubic-bezier(0.2, 0.8, 0.2, 1)';

const stillness = matchMedia('(prefers-reduced-motion: reduce)');

let layer: HTMLElement | undefined;
let ending: ReturnType<typeof setTimeout> | undefined;

function remove(element: HTMLElement): void {
  for (const animation of element.getAnimations({ subtree: true })) animation.cancel();
  element.remove();
}

export function clearFlight(instant = false): void {
  clearTimeout(ending);
  const former = layer;
  layer = undefined;
  if (!former) return;
  if (instant) {
    remove(former);
    return;
  }
  former.animate({ opacity: 0 }, { duration: FADE_OUT, fill: 'forwards' });
  setTimeout(remove, FADE_OUT, former);
}

function kindText(mix: MixEvent): string {
  if (!mix.smart) return t('⇄ Überblenden');
  const tempos = mixTempos(mix);
  return `✦ Smart-Mix${tempos && ` · ${tempos}`}`;
}

function draw(mix: MixEvent): HTMLElement {
  const drawn = create(html`<div class="mix-flight" aria-hidden="true">
    <i class="mix-ground"></i>
    <div class="mix-covers"><i class="cover">${noteIcon}</i><i class="cover">${noteIcon}</i></div>
    <div class="mix-middle">
      <span class="mix-kind">${kindText(mix)}</span>
      <div class="mix-lane no-i18n">
        <span class="cut">${stripExt(mix.from)}</span><b class="cut">${stripExt(mix.to)}</b><i></i>
      </div>
    </div>
    <i class="mix-progress"></i>
  </div>`);
  showCovers(drawn, mix, COVER_SIZE);
  return drawn;
}

/** Each part's way through the mix; offsets are shares of its time. */
function routes(lane: HTMLElement): Record<string, Keyframe[]> {
  const middle = lane.clientWidth / 2;
  const [old = 0, next = 0] = [...lane.children].map((title) => title.getBoundingClientRect().width);
  const meetsOld = middle - old - GAP / 2;
  const meetsNext = middle + GAP / 2;
  const at = (x: number, more = '') => `translateX(${x}px) ${more}`;
  return {
    '.mix-lane > span': [
      { transform: at(0), opacity: 1 },
      { offset: 0.47, transform: at(meetsOld), opacity: 1, easing: EASE_IN },
      {
        offset: 0.52,
        transform: at(meetsOld - 8, 'translateY(3px) rotate(-4deg) scale(0.95)'),
        opacity: 0.7,
        easing: EASE_IN,
      },
      {
        offset: 0.6,
        transform: at(meetsOld - 22, 'translateY(18px) rotate(-10deg) scale(0.85)'),
        opacity: 0,
      },
      { opacity: 0 },
    ],
    '.mix-lane > b': [
      { transform: at(2 * middle - next), opacity: 0.45 },
      { offset: 0.47, transform: at(meetsNext), opacity: 1, easing: EASE_IN },
      { offset: 0.53, transform: at(meetsNext + 10, 'scale(1.04)'), easing: EASE_OUT },
      { offset: 0.8, transform: at(0, 'scale(1)') },
      { transform: at(0, 'scale(1)'), opacity: 1 },
    ],
    '.mix-lane > i': [
      { transform: 'scale(0)', opacity: 0 },
      { offset: 0.45, transform: 'scale(0)', opacity: 0 },
      { offset: 0.5, transform: 'scale(1)', opacity: 1 },
      { offset: 0.68, transform: 'scale(3)', opacity: 0 },
      { transform: 'scale(3)', opacity: 0 },
    ],
    '.mix-covers > :first-child': [
      { transform: 'rotateY(0deg)', opacity: 1 },
      { offset: 0.47, transform: 'rotateY(0deg)' },
      { offset: 0.53, transform: 'rotateY(90deg)', opacity: 1 },
      { transform: 'rotateY(90deg)', opacity: 0 },
    ],
    '.mix-covers > :last-child': [
      { transform: 'rotateY(-90deg)', opacity: 0 },
      { offset: 0.53, transform: 'rotateY(-90deg)', opacity: 1 },
      { offset: 0.6, transform: 'rotateY(0deg)' },
      { transform: 'rotateY(0deg)', opacity: 1 },
    ],
    '.mix-covers': [
      { transform: 'scale(1)' },
      { offset: 0.47, transform: 'scale(1)' },
      { offset: 0.53, transform: 'scale(1.15)' },
      { offset: 0.62, transform: 'scale(1)' },
      { transform: 'scale(1)' },
    ],
    '.mix-progress': [{ transform: 'scaleX(0)' }, { transform: 'scaleX(1)' }],
  };
}

function pulse(drawn: HTMLElement, bpm: number): void {
  const timing = { duration: 60_000 / bpm, iterations: Number.POSITIVE_INFINITY };
  const glow = '0 0 8px 1px var(--accent)';
  drawn
    .querySelector('.mix-ground')
    ?.animate([{ filter: 'brightness(1.3)' }, { offset: 0.6, filter: 'none' }, { filter: 'none' }], timing);
  drawn
    .querySelector('.mix-covers')
    ?.animate(
      [{ boxShadow: glow }, { offset: 0.7, boxShadow: '0 0 0 0 transparent' }, { boxShadow: 'none' }],
      timing,
    );
}

function fly(mix: MixEvent, duration: number): HTMLElement {
  const drawn = draw(mix);
  byId('dtbPlayer').querySelector('.dtb-nowplaying')?.append(drawn);
  drawn.animate([{ opacity: 0 }, { opacity: 1 }], FADE_IN);
  const lane = drawn.querySelector<HTMLElement>('.mix-lane');
  for (const [part, route] of Object.entries(lane ? routes(lane) : {})) {
    drawn.querySelector(part)?.animate(route, { duration, fill: 'forwards' });
  }
  if (mixTempos(mix) && mix.bpm) pulse(drawn, mix.bpm);
  return drawn;
}

export function showFlight(mix: MixEvent): void {
  clearFlight(true);
  const duration = 1000 * Math.max(2, mix.L || 6);
  if (isSeen() && !stillness.matches) layer = fly(mix, duration);
  ending = setTimeout(() => {
    clearFlight();
    showQuestion(mix);
  }, duration + REST);
}
