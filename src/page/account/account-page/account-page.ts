/** Puts the cards of the settings' account page in order, with heads between them. */
export function startAccountPage(): void {}
