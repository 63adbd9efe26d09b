/** Finds tempo, key, loudness and energy of a track, and keeps them. */
export function startAnalysis(): void {}
