/** Moves the music between the user's devices, and steers another one with the player's own buttons. */
export function startConnect(): void {}
