/** Leads a new user through the window, step by step: publishes `window.KavoronTour`. */
import './tour.css';
import { assign } from '../../../shared/assign';
import { clamp } from '../../../shared/clamp';
import { authToken } from '../../core/session';
import { readText, writeText } from '../../core/storage';
import { t, tf } from '../../core/text';
import { handleActions } from '../../ui/markup/actions';
import { create, html, render } from '../../ui/markup/markup';
import { isPageBlocked, openLayer } from '../../ui/overlays/layers';
import { placeCard } from './card-place';
import { shownSteps, type TourStep, targetOf } from './tour-steps';

const DONE_KEY = 'kavoron_tour_done';
/** The place in the tour, at which it goes on after a restart. */
const STEP_KEY = 'kavoron_tour_step';

export const isTourDone = () => readText(DONE_KEY) === '1';

/** Pixels that the opening leaves around a part. */
const HOLE_MARGIN = 6;

interface Tour {
  steps: readonly TourStep[];
  at: number;
  overlay: HTMLElement;
  /** The opening in the dark, and the card beside it. */
  hole: HTMLElement;
  card: HTMLElement;
  ended: AbortController;
}
let tour: Tour | undefined;

function start(from: number): void {
  const steps = shownSteps();
  if (tour || steps.length === 0) return;
  const hole = create(html`<div class="kt-hole"></div>`);
  const card = create(html`<div class="kt-card"></div>`);
  const overlay = create(
    html`<div id="kavTour" role="dialog" aria-modal="true" aria-labelledby="ktTitle"></div>`,
  );
  overlay.append(hole, create(html`<div class="kt-ground" data-click="next"></div>`), card);
  document.body.append(overlay);
  const ended = new AbortController();
  const { signal } = ended;
  tour = { steps, at: clamp(from, 0, steps.length - 1), overlay, hole, card, ended };

  signal.addEventListener('abort', openLayer(end, { level: 'tour', element: overlay }));
  handleActions(overlay, { next: () => go(1), back: () => go(-1), skip: end });
  document.addEventListener('keydown', walk, { capture: true, signal });
  window.addEventListener('resize', place, { signal });
  draw();
}

function end(): void {
  if (!tour) return;
  writeText(DONE_KEY, '1');
  writeText(STEP_KEY, null);
  tour.ended.abort();
  tour.overlay.remove();
  tour = undefined;
}

function go(steps: 1 | -1): void {
  if (!tour) return;
  const to = tour.at + steps;
  if (to < 0) return;
  if (to === tour.steps.length) {
    end();
    return;
  }
  tour.at = to;
  writeText(STEP_KEY, String(to));
  draw();
}

/** Arrow keys in a field, and Enter on a button, mean that field or button. */
function walk(event: KeyboardEvent): void {
  const focus = document.activeElement;
  if (event.key !== 'Escape' && focus?.matches('input, select, textarea')) return;
  if (event.key === 'Escape') end();
  else if (event.key === 'ArrowLeft') go(-1);
  else if (event.key === 'ArrowRight' || (event.key === 'Enter' && !focus?.matches('button'))) go(1);
  else return;
  event.preventDefault();
  event.stopPropagation();
}

function draw(): void {
  if (!tour) return;
  const { steps, at, card } = tour;
  const step = steps[at];
  if (!step) return;
  card.classList.toggle('kt-wide', Boolean(step.asksLanguage));
  render(
    card,
    html`
      <div class="kt-head">
        <span class="kt-count">${tf('Schritt {0} von {1}', at + 1, steps.length)}</span>
        <button type="button" class="btn quiet small" data-click="skip">${t('Überspringen')}</button>
      </div>
      <div class="kt-icon">${step.icon}</div>
      <h2 id="ktTitle">${t(step.title)}</h2>
      <p id="ktText">${t(step.text)}</p>
      ${
        step.asksLanguage &&
        html`<p class="label">${t('Wähle deine Sprache')}</p>
        <div class="kt-languages"></div>
        <p class="hint">${t('Du kannst sie später jederzeit in den Einstellungen ändern.')}</p>`
      }
      <div class="kt-foot">
        <div class="kt-dots">${steps.map((_, index) => html`<i class="${index === at && 'on'}"></i>`)}</div>
        ${at > 0 && html`<button type="button" class="btn secondary" data-click="back">${t('Zurück')}</button>`}
        <button type="button" class="btn" data-click="next" aria-describedby="ktTitle ktText">${t(at === steps.length - 1 ? "Los geht's" : 'Weiter')}</button>
      </div>`,
  );
  const languages = card.querySelector('.kt-languages');
  if (languages) {
    // Another language restarts the page, and the tour goes on behind this step.
    window.KavoronI18n?.renderPicker?.(languages, { onChoose: () => writeText(STEP_KEY, '1') });
  }
  place();
  card.querySelector<HTMLElement>('.kt-foot > :last-child')?.focus({ preventScroll: true });
}

function place(): void {
  const step = tour?.steps[tour.at];
  if (!tour || !step) return;
  const { overlay, hole, card } = tour;
  const target = targetOf(step);
  target?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  const part = target?.getBoundingClientRect();
  const size = { width: card.offsetWidth, height: card.offsetHeight };
  const { left, top } = placeCard(size, { width: innerWidth, height: innerHeight }, part);
  // From the second place on they move there.
  overlay.classList.toggle('kt-moves', card.style.translate !== '');
  card.style.translate = `${left}px ${top}px`;
  hole.classList.toggle('on', Boolean(part));
  const { x, y, width, height } = part ?? new DOMRect(innerWidth / 2, innerHeight / 2);
  const margin = part ? HOLE_MARGIN : 0;
  assign(hole.style, {
    left: `${x - margin}px`,
    top: `${y - margin}px`,
    width: `${width + 2 * margin}px`,
    height: `${height + 2 * margin}px`,
  });
}

/** Milliseconds after the page has loaded, and until the next look whether the way is free. */
const FIRST_LOOK = 2500;
const NEXT_LOOK = 2000;
const MORE_LOOKS = 60;

/** The tour needs a user who sees the page, with nothing above it. */
const isWayFree = () =>
  authToken() !== '' && !isPageBlocked() && document.querySelector('[data-layer]') === null;

function startWhenFree(moreLooks: number): void {
  if (isTourDone()) return;
  if (isWayFree()) start(Number.parseInt(readText(STEP_KEY) ?? '', 10) || 0);
  else if (moreLooks > 0) setTimeout(startWhenFree, NEXT_LOOK, moreLooks - 1);
}

export const showTour = () => start(0);

export function startTour(): void {
  window.KavoronTour = { start: showTour };
  setTimeout(startWhenFree, FIRST_LOOK, MORE_LOOKS);
}
