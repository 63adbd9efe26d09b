/**
 * The looks of Halloween, Christmas, New Year's Eve and Easter. Which one is in force follows from the date, from what an
 * administrator has chosen for everybody, and from the user's own switch.
 */
import {
  baseSeason,
  currentSeason,
  easter,
  SEASONS,
  type SeasonPreset,
  seasonByDate,
} from '../../../shared/season';
import { startPoll } from '../../core/poll';
import { requestQuietly } from '../../core/request';
import { readText, writeText } from '../../core/storage';
import { IS_MAIN_WINDOW } from '../../core/windows';
import { startLights } from './fairy-lights';
import { startFigures } from './figures';
import { addSeasonCard } from './season-card';
import { shownSeason, showSeason } from './season-look';

const SWITCH_KEY = 'kavoron_season';
const PREVIEW_KEY = 'kavoron_season_preview';
const PRESET_KEY = 'kavoron_season_server';
const KEYS = [SWITCH_KEY, PREVIEW_KEY, PRESET_KEY];

/** In milliseconds; the first question leaves the start alone. */
const FIRST_QUESTION = 1500;
const PACE = 10 * 60_000;

const current = () => currentSeason(readText, new Date());
const apply = () => showSeason(current());

function follow(): void {
  if (current() !== shownSeason()) apply();
}

async function fetchPreset(): Promise<void> {
  const { ok, mode, until } = await requestQuietly<SeasonPreset>('/api/season', { token: null });
  if (ok) writeText(PRESET_KEY, JSON.stringify({ mode, until: until || null }));
  follow();
}

const isOn = () => readText(SWITCH_KEY) !== 'off';

function turn(on: boolean): void {
  writeText(SWITCH_KEY, on ? 'auto' : 'off');
  apply();
}

export function startSeasons(): void {
  window.KavoronSeason = {
    ...{ current, apply, easter, HOL: SEASONS, fetchServer: fetchPreset },
    bySeasonDate: (date = new Date()) => seasonByDate(date),
    baseSeason: (date = new Date()) => baseSeason(date),
    preview(season) {
      writeText(PREVIEW_KEY, season || null);
      apply();
    },
    previewMode: () => readText(PREVIEW_KEY) ?? '',
    get: () => ({ mode: isOn() ? 'auto' : 'off', colors: true, fx: true }),
    set(settings) {
      if (settings?.mode) turn(settings.mode !== 'off');
      else if (settings) apply();
    },
  };
  apply();
  if (IS_MAIN_WINDOW) {
    startLights();
    startFigures();
    addSeasonCard(isOn, turn);
  }

  // What another window has stored shows here at once; midnight and the end of a preset by the poll.
  window.addEventListener('storage', ({ key }) => {
    if (key === null || KEYS.includes(key)) follow();
  });
  setTimeout(() => startPoll(fetchPreset, { every: PACE }), FIRST_QUESTION);
}
