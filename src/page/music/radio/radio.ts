/** Internet radio and the community's stations, and what song a station plays. */
export function startRadio(): void {}
