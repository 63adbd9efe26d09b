/** What the user's smart home is told of, on a page of the settings. */
export function startSmartHome(): void {}
