/** Drives stage lights from the music. */
export function startLightShow(): void {}
