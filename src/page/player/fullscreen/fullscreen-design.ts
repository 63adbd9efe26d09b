/** What moves behind the fullscreen player's cover, and the settings' card that chooses it. */

import { page, provide, state } from '../../core/page';
import { writeText } from '../../core/storage';
import { addCard } from '../../frame/settings/settings-pages';
import { chooseChip } from '../../ui/controls/chips';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { html } from '../../ui/markup/markup';

declare module '../../core/page' {
  interface PageOperations {
    setFsTheme(design: string): void;
  }
}

const DESIGNS = {
  cover: 'Cover',
  ring: '🌀 Neon-Ring',
  bars: '📊 Balken',
  particles: '✨ Partikel',
  wave: '🌊 Wellen',
  aura: '💫 Aura',
};

provide(page, {
  setFsTheme(design) {
    state.fsTheme = design;
    writeText('kavoron_fs_theme', design);
    document.body.dataset['fsTheme'] = design;
    chooseChip(byId('fsThemePicker'), design);
  },
});

export function startFullscreenDesign(): void {
  const chips = Object.entries(DESIGNS).map(
    ([id, name]) =>
      html`<button type="button" class="chip" data-value="${id}" data-click="choose ${id}">${name}</button>`,
  );
  const card = addCard(
    'design',
    html`<section class="card" id="fsThemeCard">
      <h3 class="label">Vollbild-Design</h3>
      <div class="line wrap" id="fsThemePicker">${chips}</div>
      <p class="muted small">Visualizer hinter dem Cover im Vollbild-Player (Farbe &amp; Stärke im Design-Studio → Player).</p>
    </section>`,
    'themeCard',
  );
  handleActions(card, { choose: ({ argument }) => page.setFsTheme(argument) });
  chooseChip(byId('fsThemePicker'), state.fsTheme);
}
