/**
 * Puts the cards of the settings' account page in order. Features add theirs when they like and wherever they like: each
 * gets its place by what it is, with heads between the groups, and a coloured tile at its heading.
 */
import './account-page.css';
import { t } from '../../core/text';
import { settingsPage } from '../../frame/settings/settings-pages';
import { append, html } from '../../ui/markup/markup';

const HEADS = [
  ['sec', 'Sicherheit'],
  ['music', 'Musik & Verbindungen'],
  ['you', 'Für dich'],
  ['more', 'Weiteres'],
] as const;

const MARKS = [
  ['.tf-card', 'tf'],
  ['.lk-card', 'links'],
  ['#importCard', 'import'],
  ['#amazonCard', 'alexa'],
  // The review of what the user listened to, also with a translated heading
  [':has([data-click*="wrapped" i])', 'wrapped'],
] as const;

/** From the top down; what isn't named here comes last. */
const COLUMN = [
  '.st-h',
  '.kf-hero',
  '[data-s="sec"]',
  '[data-ac="tf"]',
  '[data-s="music"]',
  '[data-ac="import"]',
  '[data-ac="links"]',
  '[data-ac="alexa"]',
  '[data-s="you"]',
  '[data-ac="wrapped"]',
  '[data-s="more"]',
];

function placeOf(part: Element): number {
  const place = COLUMN.findIndex((selector) => part.matches(selector));
  return place < 0 ? COLUMN.length : place;
}

/** Only what comes late moves: anything else may hold the keyboard, and what somebody writes there. */
function sort(page: HTMLElement): void {
  for (const part of [...page.children]) {
    const belongsBehind = (other: Element) => placeOf(other) > placeOf(part);
    const { previousElementSibling: former } = part;
    if (former && belongsBehind(former)) [...page.children].find(belongsBehind)?.before(part);
  }
}

const REVIEW = /Rückblick|Wrapped|Recap/i;

function markOf(card: HTMLElement): string {
  const known = MARKS.find(([selector]) => card.matches(selector));
  if (known) return known[1];
  const heading = card.querySelector(':scope > .label')?.textContent ?? '';
  return REVIEW.test(heading) ? 'wrapped' : (card.dataset['ac'] ?? 'user');
}

function layout(page: HTMLElement): void {
  for (const card of page.querySelectorAll<HTMLElement>(':scope > .card:not(.kf-hero, .kf-hide)')) {
    card.dataset['ac'] = markOf(card);
  }
  sort(page);
}

export function startAccountPage(): void {
  const page = settingsPage('account');
  page.classList.add('ac-page');
  for (const [key, title] of HEADS) append(page, html`<h3 class="ac-sec" data-s="${key}">${t(title)}</h3>`);
  layout(page);
  new MutationObserver(() => layout(page)).observe(page, { childList: true });
}
