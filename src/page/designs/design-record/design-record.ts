/** Lays the user's own design over the classic theme. */
export function startDesignRecord(): void {}
