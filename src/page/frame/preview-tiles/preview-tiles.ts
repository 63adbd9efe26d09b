/** The coloured heads of the settings' pages, and tiles that show what a choice looks like. */
export function startPreviewTiles(): void {}
