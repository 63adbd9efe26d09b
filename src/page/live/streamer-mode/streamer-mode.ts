/** The settings' card that shows or hides what only streamers need. */
export function startStreamerMode(): void {}
