/** Shows once what a new version brings, and the list of all versions whenever it is asked for. */
export function startWhatsNew(): void {}
