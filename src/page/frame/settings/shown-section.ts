/** Which section of the settings window is on, and how the user goes from one to the next. */
import { page, state } from '../../core/page';
import { readText, writeText } from '../../core/storage';
import { byId } from '../../ui/markup/elements';

const LAST_KEY = 'kavoron_settings_tab';
const FIRST = 'account';

let current = FIRST;
/** The page that the user sees now. */
let inSight: HTMLElement | undefined;
let turned = false;

const partsOf = (id: string) => [...byId(id).children].filter((part) => part instanceof HTMLElement);
const partFor = (id: string, key: string) => partsOf(id).find(({ dataset }) => dataset['key'] === key);
export const entries = () => partsOf('settingsNav');
export const entryOf = (key: string) => partFor('settingsNav', key);

const isOpen = () => byId('settingsPanel').classList.contains('show');

/** Whether the user sees this section now. */
export const isSectionOn = (key: string) => isOpen() && key === current;

function updateSight(): void {
  const next = isOpen() ? partFor('settingsPages', current) : undefined;
  if (turned && isOpen()) {
    // Not before, since scrolling needs a layout, for which the start would have to wait.
    turned = false;
    byId('settingsPages').scrollTop = 0;
    entryOf(current)?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }
  if (next === inSight) return;
  inSight?.dispatchEvent(new Event('hidden'));
  inSight = next;
  next?.dispatchEvent(new Event('shown'));
}

/** For what has come to the page in sight since it showed: the page comes into sight once more. */
export function showAgain(): void {
  inSight?.dispatchEvent(new Event('hidden'));
  inSight = undefined;
  updateSight();
}

function turnTo(key: string): void {
  current = key;
  turned = true;
  for (const entry of entries()) {
    const on = entry.dataset['key'] === key;
    entry.classList.toggle('on', on);
    entry.ariaSelected = String(on);
    // Tab stops once in the list, and goes on into the page.
    entry.tabIndex = on ? 0 : -1;
  }
  for (const part of partsOf('settingsPages')) part.classList.toggle('on', part.dataset['key'] === key);
  updateSight();
}

/** Turns to a section, at which the window then also opens after the next start. */
export function showSection(key: string): void {
  writeText(LAST_KEY, key);
  turnTo(key);
}

export function openSettings(key: string): void {
  // First the page, so that the one before it doesn't load for nothing.
  showSection(key);
  if (!state.settingsOpen) page.toggleSettingsPanel();
}

/**
 * Turns to a section that has just come, if it was waited for; says whether it was the last one before the start. Once the
 * window is open, the user stays where they are.
 */
export function restoreSection(key: string): boolean {
  const isLast = key !== current && !isOpen() && key === readText(LAST_KEY);
  if (isLast || key === current) turnTo(key);
  return isLast;
}

/** The arrow keys, Home and End turn to the next sections. */
export function walkSections(event: Event): void {
  if (!(event instanceof KeyboardEvent)) return;
  const stops = entries().filter(({ hidden }) => !hidden);
  const at = stops.findIndex((entry) => entry.matches(':focus'));
  const next = {
    ArrowDown: at + 1,
    ArrowRight: at + 1,
    ArrowUp: at - 1,
    ArrowLeft: at - 1,
    Home: 0,
    End: -1,
  }[event.key];
  if (next === undefined) return;
  event.preventDefault();
  const entry = stops.at(next % stops.length);
  entry?.focus();
  entry?.click();
}

/** To be called when the window has opened or closed. The keyboard begins at the section that is on. */
export function onToggled(): void {
  if (isOpen()) {
    // Its feature may be gone since the last time, or be hidden from this user.
    if (entryOf(current)?.hidden !== false) turnTo(FIRST);
    entryOf(current)?.focus();
  }
  updateSight();
}
