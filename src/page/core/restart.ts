/** The page starts anew by itself, as it does for another language. */
const listeners: (() => void)[] = [];

/** Calls back right before: what shall go on afterwards has to be kept now. */
export function onRestart(listener: () => void): void {
  listeners.push(listener);
}

export function restartPage(): void {
  for (const listener of listeners) listener();
  location.reload();
}
