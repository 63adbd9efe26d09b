/** The page of an album, in the album panel. */
export function startAlbums(): void {}
