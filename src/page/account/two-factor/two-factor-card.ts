/** The settings' card that switches the code step on and off. */
export function startTwoFactorCard(): void {}
