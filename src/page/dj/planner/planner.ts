/** Plans how a DJ would change from one song to the next. */
export function startPlanner(): void {}
