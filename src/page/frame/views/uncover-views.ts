import { page, state } from '../../core/page';

/** Closes what would hide a view that opens by itself. */
export function uncoverViews(): void {
  if (state.settingsOpen) page.toggleSettingsPanel();
  page.closeFullscreen();
  page.closeArtistPage();
  window.closeKavSearch?.();
}
