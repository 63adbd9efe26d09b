/** Messages between friends, in a view of their own. */
export function startChat(): void {}
