/**
 * The pages of the settings window, and the cards that features put onto them:
 *
 *     const card = addCard('design', html`<section class="card" id="…"><h3 class="label">…</h3>…</section>`);
 *     loadWhenShown('design', load);
 *
 * A page gets the event "shown" each time it comes into sight, and "hidden" when it goes out of it: what needs the
 * desktop program waits for the one, and polls end with the other.
 */
import { append, create, type Markup } from '../../ui/markup/markup';

const KEYS = [
  'account',
  'friends',
  'design',
  'player',
  'mysongs',
  'community',
  'quests',
  'licht',
  'rgb',
  'smarthome',
  'language',
  'admin',
  'about',
] as const;
type PageKey = (typeof KEYS)[number];

/** As they stand in the list of sections, whichever feature adds its own first. */
export const PAGE_ORDER: readonly string[] = KEYS;

const pages = new Map<string, HTMLElement>();

export function pageOf(key: string): HTMLElement {
  const known = pages.get(key);
  if (known) return known;
  const page = document.createElement('section');
  page.className = 'st-page';
  page.dataset['key'] = key;
  page.role = 'tabpanel';
  pages.set(key, page);
  return page;
}

/** Takes cards also before the page's own feature has added it to the window. */
export const settingsPage: (key: PageKey) => HTMLElement = pageOf;

/** Asks the server each time that the page comes into sight, once its picture is there: the window opens sooner. */
export function loadWhenShown(key: PageKey, load: () => unknown): void {
  settingsPage(key).addEventListener('shown', () => requestAnimationFrame(() => setTimeout(load)));
}

/** Puts a coloured card at a page's head, below its heading. */
export function addHero(page: HTMLElement, hero: Markup): void {
  page.querySelector('.st-h')?.after(create(hero));
}

/**
 * Puts a card at the end of a page, or right behind the card with the id `after`, even if that one is added later.
 * Returns the card.
 */
export function addCard(key: PageKey, markup: Markup, after?: string): HTMLElement {
  const page = settingsPage(key);
  append(page, markup);
  const card = page.lastElementChild as HTMLElement;
  const cards = [...page.children].filter((child) => child instanceof HTMLElement);
  const former = after && cards.find(({ id }) => id === after);
  const waiting = card.id && cards.find(({ dataset }) => dataset['after'] === card.id);
  if (after) card.dataset['after'] = after;
  if (former) former.after(card);
  else if (waiting) waiting.before(card);
  return card;
}
