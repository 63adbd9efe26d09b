/** Everything in which the user publishes, edits, deletes and reports songs and albums. */
export function startUploadForms(): void {}
