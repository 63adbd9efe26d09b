/**
 * Puts the cards of the settings' account page in order. Features add theirs when they like and wherever they like: the
 * style sheet gives each its place by what it is, with heads between the groups and a coloured tile at its heading.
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
}

export function startAccountPage(): void {
  const page = settingsPage('account');
  page.classList.add('ac-page');
  for (const [key, title] of HEADS) append(page, html`<h3 class="ac-sec" data-s="${key}">${t(title)}</h3>`);
  layout(page);
  new MutationObserver(() => layout(page)).observe(page, { childList: true });
}
