/** Listening together to one queue, which the host steers. */
export function startJams(): void {}
