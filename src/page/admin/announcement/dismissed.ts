/** The message that was closed last on this device, by its id; it doesn't show again. */
export const DISMISSED_KEY = 'kavoron_announce_dismissed';
