/** Tells where uploads show that the user has published, changed or deleted some. */

interface UploadsChange {
  /** A new song is online, which the shelf shall show first. */
  newestFirst?: boolean;
}

const listeners: ((change: UploadsChange) => void)[] = [];

export function onUploadsChange(listener: (change: UploadsChange) => void): void {
  listeners.push(listener);
}

export function tellUploadsChange(change: UploadsChange = {}): void {
  for (const listener of listeners) listener(change);
}
