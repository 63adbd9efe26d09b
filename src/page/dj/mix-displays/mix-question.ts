/** Asks beside the title how a transition was. */
import './mix-question.css';
import { t } from '../../core/text';
import type { MixEvent } from '../../facades/dj';
import { addTitleTag } from '../../player/bars/player-bars';
import { handleActions } from '../../ui/markup/actions';
import { create, html, icon, render } from '../../ui/markup/markup';
import { rateLastMix } from '../transitions/mix-rating';

/** In milliseconds. */
const PATIENCE = 30_000;
/**
 * In milliseconds too; shorter, since the thanks need no answer.
 */
const THANKS = 1800;

const thumbIcon = icon(
  '<path d="M7.5 10.8v9H4.2v-9zM7.5 10.8l3.9-7.3c1.6 0 2.6 1.2 2.3 2.8l-.6 3.4h5c1.4 0 2.4 1.3 2.1 2.6l-1.3 5.7a2.3 2.3 0 0 1-2.2 1.8H7.5"/>',
);

const question = create(html`<div class="mix-question" role="status" data-click="stay" hidden></div>`);
/**
 * Stays set after the question is hidden, so a rating carries the id of the mix that was asked
 * about.
 */
let asked: MixEvent | undefined;
let hiding: ReturnType<typeof setTimeout> | undefined;

function show(time: number): void {
  question.hidden = false;
  // Without this, the timer of the question would still run and could take the thanks away before
  // their 1.8 seconds are over.
  clearTimeout(hiding);
  hiding = setTimeout(hideQuestion, time);
}

export function hideQuestion(): void {
  clearTimeout(hiding);
  question.hidden = true;
}

export function showQuestion(mix: MixEvent): void {
  // Comes before the check, so that a mix that can't be rated also removes the question about the
  // one before it.
  hideQuestion();
  if (!mix.rateable) return;
  asked = mix;
  render(
    question,
    html`<span>${t('Übergang?')}</span>
      <button type="button" class="icon-btn small" data-click="rate 1" title="${t('Guter Übergang')}">${thumbIcon}</button>
      <button type="button" class="icon-btn small" data-click="rate -1" title="${t('Schlechter Übergang – Smart-DJ macht es beim nächsten Mal anders')}">${thumbIcon}</button>`,
  );
  show(PATIENCE);
}

function rate(rating: 1 | -1): void {
  rateLastMix(rating, asked?.id);
  // The thanks take the place of both thumbs, so the same question can't be answered twice.
  render(question, html`${t(rating === 1 ? 'Danke! ✦' : 'Danke – nächstes Mal anders ✦')}`);
  show(THANKS);
}

export function startMixQuestion(): void {
  addTitleTag(question);
  handleActions(question, {
    // Any index other than 1 counts as a bad rating.
    rate: ({ index }) => rate(index === 1 ? 1 : -1),
    // Whoever misses a thumb doesn't want the fullscreen player.
    stay: () => {},
  });
}
