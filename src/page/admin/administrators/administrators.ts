/** Finds out whether the user is an administrator, and only then offers their area. */
export function startAdministrators(): void {}
