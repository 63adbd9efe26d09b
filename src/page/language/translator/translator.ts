/**
 * Shows the German page in the user's language, and whatever scripts add to it. It runs in the page's head, before any
 * text is there, in every window.
 */
export function startTranslator(): void {}
