/** Brings the window in line with the season in force: its colours, the badge at the logo, lights, effects, decorations. */
import './season-look.css';
import { SEASONS, type Season } from '../../../shared/season';
import { whenLoaded } from '../../core/started';
import { IS_MAIN_WINDOW, IS_MINI_WINDOW } from '../../core/windows';
import { create, html } from '../../ui/markup/markup';
import { decorateFor } from './decorations';
import { hangLights } from './fairy-lights';
import { showEffects } from './season-effects';

const BADGES: Readonly<Record<Season, string>> = {
  halloween: '🎃',
  xmas: '🎅',
  silvester: '🎆',
  ostern: '🐣',
};

let shown: Season | null = null;

export const shownSeason = (): Season | null => shown;

function color(season: Season | null): void {
  const { classList } = document.documentElement;
  for (const name of SEASONS) classList.toggle(`season-${name}`, name === season);
  for (const name of ['season-on', 'season-colors']) classList.toggle(name, season !== null);
}

/** The strip along the window's edge: lights at the top, or a glow at the bottom, which the mini-player has too. */
function edge(): HTMLElement {
  const former = document.getElementById('seasonEdge');
  if (former) return former;
  const strip = create(
    html`<div class="${IS_MINI_WINDOW ? '' : 'main-only'}" id="seasonEdge" aria-hidden="true"></div>`,
  );
  document.body.append(strip);
  return strip;
}

function wearBadge(season: Season | null): void {
  const header = document.querySelector('.sidebar-header');
  const former = document.getElementById('seasonBadge');
  if (!season || !header) {
    former?.remove();
    return;
  }
  const badge = former ?? create(html`<span class="no-i18n" id="seasonBadge" aria-hidden="true"></span>`);
  badge.textContent = BADGES[season];
  if (!former) header.append(badge);
}

/** What moves and hangs about comes after the first picture. */
function furnish(): void {
  const strip = edge();
  if (!IS_MAIN_WINDOW) return;
  hangLights(strip, shown);
  showEffects(shown);
  decorateFor(shown);
}

export function showSeason(season: Season | null): void {
  shown = season;
  color(season);
  wearBadge(season);
  whenLoaded(furnish);
}
