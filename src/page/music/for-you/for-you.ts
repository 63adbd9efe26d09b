/** The home view's shelves that the server puts together for the user. */
export function startForYou(): void {}
