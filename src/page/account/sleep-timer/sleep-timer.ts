/** Fades the music out after a while, or with the end of the song. */
export function startSleepTimer(): void {}
