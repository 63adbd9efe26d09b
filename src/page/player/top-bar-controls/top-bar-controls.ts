/** The top bar's volume with the mouse wheel, and the menu for the buttons that a narrow bar has no room for. */
export function startTopBarControls(): void {}
