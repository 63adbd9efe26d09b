import { page, state } from '../../core/page';
import { closePages } from '../../ui/overlays/layers';
import { closeScreens } from '../../ui/overlays/overlays';

/** Closes what would hide a view that opens by itself. */
export function uncoverViews(): void {
  closeScreens();
  if (state.settingsOpen) page.toggleSettingsPanel();
  closePages();
  window.closeKavSearch?.();
}
