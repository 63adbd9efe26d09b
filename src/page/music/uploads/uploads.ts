/** Songs and albums that users publish: their shelf on the home view, playing, uploading and managing them. */
export function startUploads(): void {}
