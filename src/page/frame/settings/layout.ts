/** Where the player's bar lies and how wide the sidebar is; both count only where the window is wide. */

import { page, provide } from '../../core/page';
import { readText, writeText } from '../../core/storage';
import { chooseChip } from '../../ui/controls/chips';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { html } from '../../ui/markup/markup';
import { closeCompactSearch } from '../sidebar/compact-search';
import { addCard } from './settings-pages';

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

export function startLayout(): void {
  const card = addCard(
    'design',
    html`<section class="card" id="layoutCard">
      <h3 class="label">Layout</h3>
      <div class="settings-choice">
        <span>Mini-Player-Position</span>
        <div class="tabs" id="miniplayerPosPicker">
          <button type="button" class="chip" data-value="top" data-click="barOnTop">Oben</button>
          <button type="button" class="chip" data-value="bottom" data-click="barAtBottom">Unten</button>
        </div>
      </div>
      <div class="settings-choice">
        <span>Sidebar</span>
        <div class="tabs" id="sidebarModePicker">
          <button type="button" class="chip" data-value="full" data-click="fullSidebar">Normal</button>
          <button type="button" class="chip" data-value="compact" data-click="compactSidebar">Kompakt (nur Icons)</button>
        </div>
      </div>
    </section>`,
  );
  handleActions(card, {
    barOnTop: () => page.setMiniplayerPos('top'),
    barAtBottom: () => page.setMiniplayerPos('bottom'),
    fullSidebar: () => page.setSidebarMode('full'),
    compactSidebar: () => page.setSidebarMode('compact'),
  });

  // Not by the setters, whose layers would take what was stored for a choice of the user.
  showPosition(readText(POSITION_KEY) ?? 'top');
  showSidebarMode(readText(SIDEBAR_KEY) ?? 'full');
}
