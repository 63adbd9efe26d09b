/** The user's year in music, told slide by slide. */
export function startYearReview(): void {}
