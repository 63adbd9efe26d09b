/** The page starts anew by itself, as it does for another language. */
const listeners: (() => void)[] = [];

/** Calls back right before: what shall go on afterwards has to be kept now. */
export function onRestart(listener: () => void): void {
  listeners.push(listener);
}

/** What the window still knows after a restart: `read` tells it right before. Null after any other start. */
export function keepOverRestart(key: string, read: () => string): string | null {
  const kept = sessionStorage.getItem(key);
  sessionStorage.removeItem(key);
  onRestart(() => sessionStorage.setItem(key, read()));
  return kept;
}

export function restartPage(): void {
  for (const listener of listeners) listener();
  location.reload();
}
