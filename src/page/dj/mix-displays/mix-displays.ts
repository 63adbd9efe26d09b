/** Shows a transition while it is heard, and asks how it was. */
export function startMixDisplays(): void {}
