/**
 * The looks of Halloween, Christmas, New Year's Eve and Easter. Which one is in force follows from the date, from what an
 * administrator has chosen for everybody, and from the user's own switch.
 */
import {
  baseSeason,
  currentSeason,
  easter,
  SEASONS,
  type Season,
  type SeasonPreset,
  seasonByDate,
} from '../../../shared/season';
import { startPoll } from '../../core/poll';
import { requestQuietly } from '../../core/request';
import { readText, writeText } from '../../core/storage';
import { IS_MAIN_WINDOW } from '../../core/windows';
import type { SeasonSettings } from '../../facades/designs';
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

/** The season whose design is in force. */
export const seasonNow = () => currentSeason(readText, new Date());
const apply = () => showSeason(seasonNow());

function follow(): void {
  if (seasonNow() !== shownSeason()) apply();
}

/** Asks the server what the administrators chose for everybody. */
export async function fetchPreset(): Promise<void> {
  const { ok, mode, until } = await requestQuietly<SeasonPreset>('/api/season', { token: null });
  if (ok) writeText(PRESET_KEY, JSON.stringify({ mode, until: until || null }));
  follow();
}

const isOn = () => readText(SWITCH_KEY) !== 'off';

function turn(on: boolean): void {
  writeText(SWITCH_KEY, on ? 'auto' : 'off');
  apply();
}

export const seasonSettings = (): SeasonSettings => ({
  mode: isOn() ? 'auto' : 'off',
  colors: true,
  fx: true,
});

export function changeSeasonSettings(settings?: SeasonSettings): void {
  if (settings?.mode) turn(settings.mode !== 'off');
  else if (settings) apply();
}

/** Shows a season on this device alone; an empty text ends it. */
export function previewSeason(season: Season | 'none' | ''): void {
  writeText(PREVIEW_KEY, season || null);
  apply();
}

export const previewedSeason = () => readText(PREVIEW_KEY) ?? '';

export function startSeasons(): void {
  window.KavoronSeason = {
    current: seasonNow,
    apply,
    easter,
    HOL: SEASONS,
    fetchServer: fetchPreset,
    bySeasonDate: (date = new Date()) => seasonByDate(date),
    baseSeason: (date = new Date()) => baseSeason(date),
    preview: previewSeason,
    previewMode: previewedSeason,
    get: seasonSettings,
    set: changeSeasonSettings,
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
