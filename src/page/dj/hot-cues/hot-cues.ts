/** Jump marks and loops in a song, and a queue that rises to a peak. */
export function startHotCues(): void {}
