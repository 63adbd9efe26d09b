/** Takes playlists and likes over from other services. */
export function startMusicImport(): void {}
