/** The settings' page on which the user chooses the language. */
export function startLanguagePage(): void {}
