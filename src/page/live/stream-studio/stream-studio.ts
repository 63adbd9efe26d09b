/** Designs the overlay for streaming software, and feeds it with the music. */
export function startStreamStudio(): void {}
