/** Playlists that friends fill and rank together, with a player and a listening party. */
export function startSharedLists(): void {}
