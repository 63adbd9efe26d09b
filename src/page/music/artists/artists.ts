/** The page of an artist, which covers the window. */
export function startArtists(): void {}
