/** Which seasonal design applies: the loading screen and the page decide it alike, from what the page has stored. */

export const SEASONS = ['halloween', 'xmas', 'silvester', 'ostern'] as const;
export type Season = (typeof SEASONS)[number];
export type BaseSeason = 'spring' | 'summer' | 'autumn' | 'winter';

/** What an administrator chose for everybody. */
export interface SeasonPreset {
  mode?: string;
  /** Unix seconds. */
  until?: number | null;
}

const isSeason = (name: string | null | undefined): name is Season =>
  SEASONS.some((season) => season === name);

/** Easter Sunday's midnight, by the anonymous Gregorian algorithm. */
export function easter(year: number): Date {
  const golden = year % 19;
  const century = Math.floor(year / 100);
  const leapsDropped = Math.floor(century / 4);
  const moonShift = Math.floor((century - Math.floor((century + 8) / 25) + 1) / 3);
  const epact = (19 * golden + century - leapsDropped - moonShift + 15) % 30;
  const yearOfCentury = year % 100;
  const weekday =
    (32 + 2 * (century % 4) + 2 * Math.floor(yearOfCentury / 4) - epact - (yearOfCentury % 4)) % 7;
  const correction = Math.floor((golden + 11 * epact + 22 * weekday) / 451);
  const days = epact + weekday - 7 * correction + 114;
  return new Date(year, Math.floor(days / 31) - 1, (days % 31) + 1);
}

const HOUR = 3_600_000;

export function seasonByDate(now: Date): Season | null {
  const monthAndDay = (now.getMonth() + 1) * 100 + now.getDate();
  if (monthAndDay >= 1015 && monthAndDay <= 1102) return 'halloween';
  if (monthAndDay >= 1201 && monthAndDay <= 1227) return 'xmas';
  if (monthAndDay >= 1228 || monthAndDay === 101) return 'silvester';
  const today = new Date(now.getFullYear(), now.getMonth(), now.getDate()).getTime();
  const sunday = easter(now.getFullYear()).getTime();
  // From Palm Sunday to Easter Monday; the hour more is the one that the clocks may skip.
  return today >= sunday - 7 * 24 * HOUR && today <= sunday + 25 * HOUR ? 'ostern' : null;
}

export function baseSeason(now: Date): BaseSeason {
  const quarters = ['winter', 'spring', 'summer', 'autumn'] as const;
  return quarters[Math.floor(((now.getMonth() + 1) % 12) / 3)] ?? 'winter';
}

function presetMode(stored: string | null, now: Date): string {
  try {
    const preset: SeasonPreset | null = JSON.parse(stored ?? 'null');
    const over = preset?.until && now.getTime() / 1000 > preset.until;
    return (!over && preset?.mode) || 'auto';
  } catch {
    return 'auto';
  }
}

/** `read` reads the page's local storage. */
export function currentSeason(read: (key: string) => string | null, now: Date): Season | null {
  if (read('kavoron_season') === 'off') return null;
  for (const choice of [read('kavoron_season_preview'), presetMode(read('kavoron_season_server'), now)]) {
    if (isSeason(choice)) return choice;
    if (choice === 'none') return null;
  }
  return seasonByDate(now);
}
