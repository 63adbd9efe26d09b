/** The banner with a message to all users. */
export function startAnnouncement(): void {}
