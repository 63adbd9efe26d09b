/**
 * Whether any song plays at once, as a stream. In our main window it always does. The answer is no only where a host loads
 * the page without instant play: there 30-second previews play, and songs are downloaded.
 */
export const canStream = (): boolean => window.KavoronSofort !== undefined;
