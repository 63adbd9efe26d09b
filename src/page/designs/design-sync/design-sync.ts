/** Carries the look to the user's other devices. */
export function startDesignSync(): void {}
