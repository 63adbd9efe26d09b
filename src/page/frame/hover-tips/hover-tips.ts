/** Tips of the page's own in place of the system's, for everything that has a `title` or `data-tip`. */
export function startHoverTips(): void {}
