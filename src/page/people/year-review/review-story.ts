/** Tells the year slide by slide: they go on by themselves, by a tap, or by the arrow keys. */
import './year-review.css';
import { clamp } from '../../../shared/clamp';
import { streamName } from '../../../shared/track-name';
import { state } from '../../core/page';
import { t } from '../../core/text';
import { refreshLibrary } from '../../music/library/refresh-library';
import { songKey } from '../../music/library/song-likes';
import { userSongs } from '../../music/library/user-songs';
import { throttledLoadCovers } from '../../ui/lists/covers';
import { waitingNote } from '../../ui/lists/waiting';
import { handleActions, once } from '../../ui/markup/actions';
import { closeIcon, linkIcon, shareIcon } from '../../ui/markup/icons';
import { create, html, type Markup } from '../../ui/markup/markup';
import { openOverlay } from '../../ui/overlays/overlays';
import type { YearReview } from './review-record';
import { endSharing, share } from './review-sharing';
import { slidesOf } from './review-slides';

const SHOWN_FOR = 7000;
/** Whoever holds longer wants to read on, and not to go on. */
const LONGEST_TAP = 350;

const shareButton = (isShared: boolean) =>
  isShared ? html`${linkIcon}${t('Link kopieren')}` : html`${shareIcon}${t('Teilen')}`;

/** Another year's review, which the first slide offers. */
interface OtherYear {
  title: string;
  open(): Promise<void>;
}

const head = (slides: readonly Markup[] = []) => html`
  <div class="yr-head">
    <div class="yr-bars" aria-hidden="true">${slides.map(() => html`<span><i></i></span>`)}</div>
    <button type="button" class="icon-btn small" data-click="close" title="${t('Schließen')}">${closeIcon}</button>
  </div>`;

/** Until the story has come. */
const waiting = () => html`
  <div class="yr" id="yearReview" aria-label="${t('Dein Jahr in Musik')}">
    <div class="yr-card"><section class="yr-slide on">${waitingNote(undefined, t('Lädt...'))}</section>${head()}</div>
  </div>`;

const story = (review: Partial<YearReview>, slides: readonly Markup[], other: OtherYear | undefined) => html`
  <div class="yr-card">
    <div class="yr-slides" aria-live="polite">${slides}</div>
    <div class="yr-zone" data-click="back"></div>
    <div class="yr-zone forward" data-click="forward"></div>
    ${head(slides)}
    <div class="yr-foot" hidden>
      <button type="button" class="btn" data-click="share">${shareButton(Boolean(review.share_url))}</button>
      ${review.share_url && html`<button type="button" class="btn secondary" data-click="unshare">${t('Teilen beenden')}</button>`}
    </div>
    ${other && html`<div class="yr-foot" data-other><button type="button" class="btn" data-click="other">${other.title}</button></div>`}
  </div>`;

/** The server knows covers by the names of tracks, the year only artists and titles. */
async function showCovers(card: HTMLElement): Promise<void> {
  if (!state.libraryMetaLoaded) await refreshLibrary();
  const songs = userSongs();
  for (const place of card.querySelectorAll<HTMLElement>('[data-song]')) {
    const song = place.dataset['song'] ?? '';
    place.dataset['cover'] = songs.get(songKey(song)) ?? streamName(undefined, song);
  }
  throttledLoadCovers(card);
}

/** Tells the story on its screen. Returns what ends that. */
function tell(
  overlay: HTMLElement,
  close: () => void,
  review: Partial<YearReview>,
  other: OtherYear | undefined,
): () => void {
  const slides = slidesOf(review);
  const card = create(story(review, slides, other));
  // What the keyboard was on goes.
  if (overlay.contains(document.activeElement)) overlay.focus();
  overlay.replaceChildren(card);
  const part = (selector: string) => card.querySelector(selector) as HTMLElement;
  const [sections, bars] = ['.yr-slide', '.yr-bars > span > i'].map((all) => [
    ...card.querySelectorAll<HTMLElement>(all),
  ]) as [HTMLElement[], HTMLElement[]];
  const last = slides.length - 1;
  const over = new AbortController();
  const isStill = matchMedia('(prefers-reduced-motion: reduce)').matches;

  let shown = 0;
  let clock: Animation | undefined;
  let heldSince: number | undefined;

  function show(index: number): void {
    shown = clamp(index, 0, last);
    for (const [place, section] of sections.entries()) {
      section.classList.toggle('on', place === shown);
      section.classList.toggle('moving', place === shown && !isStill);
      section.inert = place !== shown;
    }
    for (const [place, bar] of bars.entries()) bar.classList.toggle('done', place < shown);
    // A button that goes would take the arrow keys with it.
    if (document.activeElement?.closest('.yr-foot')) overlay.focus();
    part('.yr-foot').hidden = shown !== last;
    if (other) part('[data-other]').hidden = shown !== 0;
    clock?.cancel();
    clock = bars[shown]?.animate(
      { transform: ['scaleX(0)', 'scaleX(1)'] },
      { duration: SHOWN_FOR, fill: 'forwards', easing: isStill ? 'steps(7)' : 'linear' },
    );
    if (!clock) return;
    if (heldSince !== undefined) clock.pause();
    clock.onfinish = () => shown < last && show(shown + 1);
  }

  /** A tap, unless the story was held. */
  let wasHeld = false;
  const tap = (step: () => void) => () => {
    if (!wasHeld) step();
  };

  handleActions(card, {
    back: tap(() => show(shown - 1)),
    forward: tap(() => (shown === last ? close() : show(shown + 1))),
    other: (call) => void once(call, async () => other?.open()),
    share: (call) => void once(call, () => share(review)),
    unshare: (call) =>
      void once(call, async () => {
        if (!(await endSharing(review))) return;
        call.element.remove();
        const button = part('[data-click="share"]');
        button.replaceChildren(...create(html`<span>${shareButton(false)}</span>`).childNodes);
        button.focus();
      }),
  });

  const { signal } = over;
  overlay.addEventListener(
    'pointerdown',
    ({ target, timeStamp }) => {
      if (!(target instanceof Element) || target.closest('button')) return;
      heldSince = timeStamp;
      clock?.pause();
    },
    { signal },
  );
  for (const type of ['pointerup', 'pointercancel', 'blur'] as const) {
    window.addEventListener(
      type,
      ({ timeStamp }) => {
        if (heldSince === undefined) return;
        wasHeld = timeStamp - heldSince > LONGEST_TAP;
        heldSince = undefined;
        clock?.play();
      },
      { signal },
    );
  }
  window.addEventListener(
    'keydown',
    (event) => {
      const step = { ArrowRight: 1, ArrowLeft: -1 }[event.key];
      // A dialog may lie above.
      if (!step || !overlay.contains(document.activeElement)) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      show(shown + step);
    },
    { capture: true, signal },
  );

  void showCovers(card);
  show(0);
  return () => {
    over.abort();
    clock?.cancel();
  };
}

/** The story's screen, which waits until the story is told; another one may follow. */
export interface StoryScreen {
  readonly isOpen: boolean;
  readonly isWaiting: boolean;
  tell(review: Partial<YearReview>, other?: OtherYear): void;
  close(): void;
}

export function openStory(): StoryScreen {
  const overlay = create(waiting());
  let isOpen = true;
  let endStory: (() => void) | undefined;

  function close(): void {
    if (!isOpen) return;
    isOpen = false;
    endStory?.();
    leave();
  }
  handleActions(overlay, { close });
  const leave = openOverlay(overlay, close);
  return {
    get isOpen() {
      return isOpen;
    },
    get isWaiting() {
      return !endStory;
    },
    tell(review, other) {
      endStory?.();
      endStory = tell(overlay, close, review, other);
    },
    close,
  };
}
