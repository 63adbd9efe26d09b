/** Where the player's bar lies and how wide the sidebar is; both count only where the window is wide. */

import { page, provide } from '../../core/page';
import { readText, writeText } from '../../core/storage';
import { chooseChip } from '../../ui/controls/chips';
import { byId } from '../../ui/markup/elements';
import { closeCompactSearch } from '../sidebar/compact-search';

type BarPosition = 'top' | 'bottom';
type SidebarMode = 'full' | 'compact';

declare module '../../core/page' {
  interface PageOperations {
    setMiniplayerPos(position: BarPosition): void;
    setSidebarMode(mode: SidebarMode): void;
  }
}

const POSITION_KEY = 'kavoron_miniplayer_pos';
const SIDEBAR_KEY = 'kavoron_sidebar_mode';

function showPosition(position: string): void {
  document.body.dataset['miniplayerPos'] = position;
  chooseChip(byId('miniplayerPosPicker'), position);
}

function showSidebarMode(mode: string): void {
  if (mode === 'compact') document.body.dataset['sidebar'] = mode;
  else {
    delete document.body.dataset['sidebar'];
    closeCompactSearch();
  }
  chooseChip(byId('sidebarModePicker'), mode);
}

provide(page, {
  setMiniplayerPos(position) {
    writeText(POSITION_KEY, position);
    showPosition(position);
  },
  setSidebarMode(mode) {
    writeText(SIDEBAR_KEY, mode);
    showSidebarMode(mode);
  },
});

/** Brings back what was stored without the setters, whose layers would take it for a choice of the user. */
export function startLayout(): void {
  showPosition(readText(POSITION_KEY) ?? 'top');
  showSidebarMode(readText(SIDEBAR_KEY) ?? 'full');
}
