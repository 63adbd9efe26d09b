/** What moves behind the fullscreen player's cover, and the settings' card that chooses it. */

import { page, provide, state } from '../../core/page';
import { writeText } from '../../core/storage';
import { fullscreenPicture } from '../../frame/preview-tiles/miniatures';
import { addTilePicker, FULLSCREEN_DESIGNS, refreshTiles } from '../../frame/preview-tiles/tiles';
import { addCard } from '../../frame/settings/settings-pages';
import { byId } from '../../ui/markup/elements';
import { html } from '../../ui/markup/markup';

declare module '../../core/page' {
  interface PageOperations {
    setFsTheme(design: string): void;
  }
}

provide(page, {
  setFsTheme(design) {
    // Has to be set before refreshTiles, because the picker reads the current design from here.
    state.fsTheme = design;
    writeText('kavoron_fs_theme', design);
    // Becomes the attribute data-fs-theme on the body.
    document.body.dataset['fsTheme'] = design;
    refreshTiles();
  },
});

export function startFullscreenDesign(): void {
  addCard(
    'design',
    html`<section class="card" id="fsThemeCard">
      <h3 class="label">Vollbild-Design</h3>
      <div id="fsThemePicker"></div>
      <p class="muted small">Visualizer hinter dem Cover im Vollbild-Player (Farbe &amp; Stärke im Design-Studio → Player).</p>
    </section>`,
    'dpBox',
  );
  // The picker's element comes with the card above, so the card has to be added first.
  addTilePicker(byId('fsThemePicker'), {
    rows: FULLSCREEN_DESIGNS,
    picture: fullscreenPicture,
    // A function rather than a value, so that a refresh sees the design chosen since.
    current: () => state.fsTheme,
    // Looks the operation up at the click, so a wrapper put around setFsTheme later is called too.
    choose: (design) => page.setFsTheme(design),
  });
}
