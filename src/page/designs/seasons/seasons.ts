/** The looks of Halloween, Christmas, New Year's Eve and Easter. */
export function startSeasons(): void {}
