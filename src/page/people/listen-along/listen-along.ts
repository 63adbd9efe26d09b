/** Hearing live what a friend plays, and who hears along with the user. */
export function startListenAlong(): void {}
