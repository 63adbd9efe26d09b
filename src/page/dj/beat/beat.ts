/** Finds the kicks in whatever plays, for everything that moves with them. */
export function startBeat(): void {}
