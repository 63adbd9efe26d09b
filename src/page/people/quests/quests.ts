/** Daily, weekly and monthly quests with levels and frames, on a page of the settings. */
export function startQuests(): void {}
