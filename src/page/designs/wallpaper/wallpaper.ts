/** A picture or video behind the fullscreen player that moves with the music. */
export function startWallpaper(): void {}
