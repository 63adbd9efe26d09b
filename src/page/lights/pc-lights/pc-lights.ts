/** Lights the PC and the room in time with the music. */
export function startPcLights(): void {}
