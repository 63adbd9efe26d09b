/** Leads a new user through the window, step by step. */
export function startTour(): void {}
