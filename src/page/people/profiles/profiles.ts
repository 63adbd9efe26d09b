/** The card of a user's profile, and the editor of one's own. */
export function startProfiles(): void {}
