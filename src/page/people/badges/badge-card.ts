/** The card that shows a small badge in full while the pointer rests on it. */
import { clamp } from '../../../shared/clamp';
import { t } from '../../core/text';
import type { BadgeEntry } from '../../facades/people';
import { create, html, render } from '../../ui/markup/markup';
import { largePicture } from './badge-pictures';

const REST = 120;
const WIDTH = 280;
const HEIGHT = 104;
const MARGIN = 10;

/** The server's, by the badges' ids. */
const descriptions = new Map<string, string>();

export function learnBadges(badges: readonly BadgeEntry[]): void {
  for (const { id, desc } of badges) if (id && desc) descriptions.set(id, desc);
}

const card = create(html`<div class="no-i18n" id="kbTip"></div>`);
let under: HTMLElement | undefined;
let waiting: ReturnType<typeof setTimeout> | undefined;

function hide(): void {
  clearTimeout(waiting);
  under = undefined;
  card.classList.remove('show');
}

function show(picture: HTMLElement): void {
  const { badge: id = '', card: title = '' } = picture.dataset;
  if (!picture.isConnected) return;
  const description = descriptions.get(id);
  render(
    card,
    html`<img src="${largePicture(id)}" width="72" height="72" alt="" />
      <div><b>${title}</b>${description && html`<p>${t(description)}</p>`}</div>`,
  );
  const { left, width, top, bottom } = picture.getBoundingClientRect();
  const x = clamp(left + width / 2 - 60, MARGIN, window.innerWidth - WIDTH - MARGIN);
  const above = top - HEIGHT;
  card.style.left = `${x}px`;
  card.style.top = `${above < MARGIN ? bottom + MARGIN : above}px`;
  if (!card.isConnected) document.body.append(card);
  requestAnimationFrame(() => card.classList.toggle('show', under === picture));
}

let pressedAt: PointerEvent | undefined;

function onPointerOver({ target, clientX, clientY }: PointerEvent): void {
  // Nobody asks about what a click has brought under the pointer.
  if (clientX === pressedAt?.clientX && clientY === pressedAt.clientY) return;
  const picture = target instanceof Element ? target.closest<HTMLElement>('[data-badge]') : null;
  if (picture === under) return;
  hide();
  if (!picture) return;
  under = picture;
  picture.addEventListener('pointerleave', () => picture === under && hide(), { once: true });
  waiting = setTimeout(() => show(picture), REST);
}

export function startBadgeCard(): void {
  const options = { capture: true, passive: true };
  document.addEventListener('pointerover', onPointerOver, options);
  window.addEventListener('scroll', hide, options);
  window.addEventListener(
    'pointerdown',
    (event) => {
      pressedAt = event;
      hide();
    },
    options,
  );
}
