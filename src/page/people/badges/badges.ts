/** Badges and ranks: their names and pictures, and what stands behind a user's name. */
export function startBadges(): void {}
