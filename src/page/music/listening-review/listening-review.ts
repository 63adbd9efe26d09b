/** What the user listened to so far: the review behind the account's card. */
export function startListeningReview(): void {}
