/** Songs that viewers wish for in the stream's chat. */
export function startSongRequests(): void {}
