/** Where the player's bar lies and how wide the sidebar is; both count only where the window is wide. */

import { page, provide } from '../../core/page';
import { readText, writeText } from '../../core/storage';
import { byId } from '../../ui/markup/elements';
import { html } from '../../ui/markup/markup';
import { barPicture, sidebarPicture } from '../preview-tiles/miniatures';
import { addTilePicker, BAR_POSITIONS, refreshTiles, SIDEBAR_MODES } from '../preview-tiles/tiles';
import { closeCompactSearch } from '../sidebar/compact-search';
import { addCard } from './settings-pages';

/**
 * The tiles hand over plain strings; `choose` below narrows them to these types before it calls a
 * setter.
 */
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

/**
 * The attribute on `body` is the one place that holds the position in force: the picker's
 * `current` reads it. So it has to be set before `refreshTiles`, or the tiles would mark the
 * former choice.
 */
function showPosition(position: string): void {
  document.body.dataset['miniplayerPos'] = position;
  refreshTiles();
}

/**
 * The full sidebar is told by the absence of the attribute, which `current` reads as "full". A
 * stored value other than "compact" therefore also ends up as the full one.
 */
function showSidebarMode(mode: string): void {
  if (mode === 'compact') document.body.dataset['sidebar'] = mode;
  else {
    delete document.body.dataset['sidebar'];
    closeCompactSearch();
  }
  refreshTiles();
}

// Provided as soon as the module is loaded, before `startLayout` runs. Each setter stores the
// choice and then shows it; the start uses only the second half.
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
  addCard(
    'design',
    html`<section class="card" id="layoutCard">
      <h3 class="label">Layout</h3>
      <h4 class="sp-sub">Mini-Player-Position</h4>
      <div id="miniplayerPosPicker"></div>
      <h4 class="sp-sub">Sidebar</h4>
      <div id="sidebarModePicker"></div>
    </section>`,
  );
  const { body } = document;
  // The pickers are added before the stored values are shown. At this moment `body` may have no
  // attribute yet, so "top" is marked first; a stored "bottom" moves the mark once `showPosition`
  // refreshes the tiles.
  addTilePicker(byId('miniplayerPosPicker'), {
    rows: BAR_POSITIONS,
    picture: barPicture,
    extraClass: 'two',
    current: () => body.dataset['miniplayerPos'] ?? 'top',
    // Whatever isn't "bottom" counts as "top", which also gives the setter the narrow type it asks
    // for.
    choose: (value) => page.setMiniplayerPos(value === 'bottom' ? value : 'top'),
  });
  addTilePicker(byId('sidebarModePicker'), {
    rows: SIDEBAR_MODES,
    picture: sidebarPicture,
    extraClass: 'two',
    current: () => body.dataset['sidebar'] ?? 'full',
    choose: (value) => page.setSidebarMode(value === 'compact' ? value : 'full'),
  });

  // Not by the setters, whose layers would take what was stored for a choice of the user.
  showPosition(readText(POSITION_KEY) ?? 'top');
  // With nothing stored, `readText(SIDEBAR_KEY) ?? 'full'` takes the branch that removes the
  // attribute, so the default needs no value on `body`.
  showSidebarMode(readText(SIDEBAR_KEY) ?? 'full');
}
