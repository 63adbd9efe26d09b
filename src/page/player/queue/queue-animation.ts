/** Lets the queue's rows glide to their new places, new ones fade in, and the track that begins glow once. */

import { page, wrap } from '../../core/page';
import { isSeen } from '../../core/seen';
import { byId } from '../../ui/markup/elements';

const EASING = 'cubic-bezier(0.2, 0.8, 0.2, 1)';
/** Pixels above and below the visible part in which rows still move. */
const NEAR = 80;
const STAGGER = 25;
const MOST_STAGGERED = 8;

const stillness = matchMedia('(prefers-reduced-motion: reduce)');

const drawnRows = () => [...byId('queueList').querySelectorAll<HTMLElement>('.qrow')];
const topOf = (row: Element) => row.getBoundingClientRect().top;

function animate(rows: readonly HTMLElement[], formerTops: ReadonlyMap<Element, number>): void {
  const { top, bottom } = byId('queueList').getBoundingClientRect();
  // Everything is measured before anything moves, so that the page is laid out once.
  const near = rows
    .map((row) => ({ row, now: topOf(row), before: formerTops.get(row) }))
    .filter(({ now }) => now > top - NEAR && now < bottom + NEAR);
  let fresh = 0;
  for (const { row, now, before } of near) {
    if (before === undefined) {
      const delay = STAGGER * Math.min(fresh++, MOST_STAGGERED);
      const start = { opacity: 0, transform: 'translateY(10px) scale(0.98)' };
      row.animate([start, {}], { duration: 300, delay, easing: EASING, fill: 'backwards' });
    } else if (Math.abs(before - now) > 1) {
      row.animate([{ transform: `translateY(${before - now}px)` }, {}], { duration: 340, easing: EASING });
    }
  }
}

function glow(row: HTMLElement | undefined): void {
  const start = '0 0 0 0 color-mix(in srgb, var(--cyan) 55%, transparent)';
  row?.animate([{ boxShadow: start }, { boxShadow: '0 0 0 10px transparent' }], {
    duration: 900,
    easing: 'ease-out',
  });
}

export function startQueueAnimation(): void {
  const current = () => byId('queueList').querySelector<HTMLElement>('.qrow.current') ?? undefined;
  const beneath = wrap(page, 'renderQueuePanel', () => {
    const rows = drawnRows();
    const shows = isSeen() && byId('queuePanel').checkVisibility({ visibilityProperty: true });
    if (rows.length === 0 || stillness.matches || !shows) {
      beneath();
      return;
    }
    const formerTops = new Map(rows.map((row) => [row, topOf(row)]));
    const formerCurrent = current();
    beneath();
    animate(drawnRows(), formerTops);
    if (current() !== formerCurrent) glow(current());
  });
}
