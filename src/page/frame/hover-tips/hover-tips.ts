/**
 * Tips of the page's own in place of the system's, for everything that has a `title` or `data-tip`. They come below or
 * above it; those of a list with `data-tips="beside"` beside the list, where they cover none of its rows.
 */
import './hover-tips.css';
import { create, html } from '../../ui/markup/markup';
import { takeTitle, watchTitles } from './titles';

/** How long the pointer rests before the tip comes. */
const REST = 380;
const GAP = 8;
const MARGIN = 6;

const tip = create(html`<div class="no-i18n" id="kavTip" role="tooltip" popover="manual"></div>`);
const isShown = () => tip.classList.contains('show');

/** What the pointer is on. Once its tip has been sent away, it comes again only when the pointer does. */
let target: HTMLElement | undefined;
/** Where the mouse was last, and where it was when the user last pressed it or a key. */
let movedTo: PointerEvent | undefined;
let pressedAt: PointerEvent | undefined;
let waiting: ReturnType<typeof setTimeout> | undefined;

/** A target that goes out of sight, as when its row is drawn anew, takes the tip along. */
const sight = new IntersectionObserver((entries) => {
  if (entries.at(-1)?.isIntersecting === false) hide();
});

function hide(): void {
  clearTimeout(waiting);
  if (!isShown()) return;
  sight.disconnect();
  tip.classList.remove('show');
  tip.hidePopover();
}

function place(element: HTMLElement): void {
  const { left, width, top, bottom } = element.getBoundingClientRect();
  const { offsetWidth, offsetHeight } = tip;
  const list = element.closest('[data-tips="beside"]');
  const isAbove = !list && bottom + GAP + offsetHeight > window.innerHeight - MARGIN;
  let x = left + (width - offsetWidth) / 2;
  let y = isAbove ? top - GAP - offsetHeight : bottom + GAP;
  if (list) {
    // Past the frame around the list.
    x = list.getBoundingClientRect().right + 2 * GAP;
    y = (top + bottom - offsetHeight) / 2;
  }
  tip.classList.toggle('above', isAbove);
  tip.style.left = `${Math.max(MARGIN, Math.min(x, window.innerWidth - MARGIN - offsetWidth))}px`;
  tip.style.top = `${Math.max(MARGIN, y)}px`;
}

/** Whether the tip would only repeat a name that can be read in full, and cover what stands below it. */
function isRead(element: HTMLElement, text: string): boolean {
  const name = element.querySelector('.row-title') ?? element;
  const isWhole =
    name.scrollWidth <= name.clientWidth && [...name.children].every((part) => part.checkVisibility());
  return isWhole && name.textContent === text;
}

function show(element: HTMLElement): void {
  const text = element.dataset['tip'];
  if (!text || !element.isConnected || isRead(element, text)) return;
  tip.textContent = text;
  if (!tip.isConnected) document.body.append(tip);
  // Anew each time, above everything that has opened since.
  tip.showPopover();
  place(element);
  tip.classList.add('show');
  sight.observe(element);
}

function turnTo(element: HTMLElement | undefined, isAsked = true): void {
  hide();
  target = element;
  if (isAsked && element?.dataset['tip']) waiting = setTimeout(() => show(element), REST);
}

function onPointerOver({ target: under, buttons, clientX, clientY }: PointerEvent): void {
  const element = under instanceof Element ? under.closest<HTMLElement>('[title], [data-tip]') : null;
  if (element === target) return;
  if (element) takeTitle(element);
  // Nobody asks about what a drag passes over, nor about what a click or a key has brought under the pointer.
  const hasMoved = clientX !== pressedAt?.clientX || clientY !== pressedAt.clientY;
  turnTo(element ?? undefined, buttons === 0 && hasMoved);
}

export function startHoverTips(): void {
  const options = { capture: true, passive: true };
  document.addEventListener('pointerover', onPointerOver, options);
  document.addEventListener(
    'pointerout',
    ({ relatedTarget }) => {
      if (!relatedTarget) turnTo(undefined);
    },
    options,
  );
  document.addEventListener('pointermove', (event) => (movedTo = event), options);
  document.addEventListener('pointerdown', (event) => (pressedAt = event), options);
  document.addEventListener('keydown', () => (pressedAt = movedTo), options);
  for (const type of ['pointerdown', 'wheel', 'keydown']) window.addEventListener(type, hide, options);
  // Whoever walks there by keys asks as somebody does whose pointer rests.
  document.addEventListener('keyup', ({ key }) => {
    const { activeElement: focused } = document;
    if (!/^(Tab|Arrow)/.test(key) || !(focused instanceof HTMLElement) || focused === target) return;
    takeTitle(focused);
    turnTo(focused);
  });
  document.addEventListener('focusout', ({ target: left }) => {
    if (left === target) turnTo(undefined);
  });
  window.addEventListener('blur', hide);
  window.addEventListener(
    'scroll',
    ({ target: scrolled }) => {
      if (scrolled instanceof Node && target && scrolled.contains(target)) hide();
    },
    options,
  );
  watchTitles((element) => {
    const isNearest = element.matches(':hover') && (!target || target.contains(element));
    if (element !== target && isNearest) turnTo(element);
    else if (element === target && isShown()) {
      hide();
      show(element);
    }
  });
}
