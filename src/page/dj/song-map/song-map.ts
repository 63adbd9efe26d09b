/** Maps a song beat by beat, with its sections. */
export function startSongMap(): void {}
