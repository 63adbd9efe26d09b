/** The settings' page of designs: the way into the design studio, its palettes, and the classic themes. */
export function startDesignPage(): void {}
