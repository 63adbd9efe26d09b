/** The step of the sign-in that asks for a code. */
export function startTwoFactor(): void {}
