/** The settings' page of designs: the way into the design studio, its palettes, and the classic themes. */
import './design-page.css';
import { haptic } from '../../core/haptic';
import { page, provide, state } from '../../core/page';
import { writeText } from '../../core/storage';
import type { DesignStudio, ThemeDraft } from '../../facades/designs';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { html, type Markup } from '../../ui/markup/markup';
import { redraw } from '../../ui/markup/redraw';
import { palettePicture, themePicture } from '../preview-tiles/miniatures';
import { chosenIn, refreshTiles, tiles } from '../preview-tiles/tiles';
import { addCard, settingsPage } from '../settings/settings-pages';
import { isSectionOn } from '../settings/shown-section';

declare module '../../core/page' {
  interface PageOperations {
    /** Puts one of the classic themes in force. */
    applyTheme(id: string): void;
  }
}

/** Their colours stand in `ui/style/themes.css`. */
const THEMES = [
  { id: 'dark', name: 'Dunkel (Standard)' },
  { id: 'light', name: 'Hell' },
  { id: 'midnight', name: 'Mitternachtsblau' },
  { id: 'sunset', name: 'Sonnenuntergang' },
  { id: 'graphite', name: 'Graphit' },
  { id: 'forest', name: 'Wald' },
  { id: 'rose', name: 'Rosé' },
  { id: 'contrast', name: 'Kontrast' },
  { id: 'violet-black', name: 'Lila Schwarz' },
  { id: 'crimson-black', name: 'Rot Schwarz' },
] as const;

/**
 * The colours by which a palette is recognised; whatever else a draft holds doesn't count.
 */
const COLORS = ['accent', 'panel', 'background', 'line', 'muted'] as const;

/**
 * Case is ignored, since the same colour may be written either way: `#00AA00` equals `#00aa00`.
 */
const haveSameColors = (one: ThemeDraft, other: ThemeDraft) =>
  COLORS.every((color) => one[color].toLowerCase() === other[color].toLowerCase());

const studioCard = html`<button type="button" class="dp-studio" data-click="studio">
  <span class="dp-dots"><i></i><i></i><i></i></span>
  <h3>🎨 Design-Studio</h3>
  <span>Eigene Farben, Schrift, Vollbild-Visualizer und Hunderte Designs aus der Community – live ausprobieren, speichern und teilen.</span>
  <b>Studio öffnen →</b>
</button>`;

/** Tiles whose presses call `action` with the tile's value. */
const choices = (action: string, grid: Markup) => html`<div data-click="${action}">${grid}</div>`;

/**
 * No record is kept of which palette was pressed: the first whose five colours equal the design in
 * force is marked. A design that matches none leaves all palettes unmarked, though the heading
 * still says that one is active.
 */
function drawPalettes(studio: DesignStudio): Markup {
  const { palettes } = studio;
  const design = studio.current();
  const chosen = design && palettes.find(({ data }) => haveSameColors(data, design))?.name;
  // `tiles` hands over just a tile's value, here the palette's name, so the pictures are looked up
  // by name. The name also serves as label and as key for the press, which is why names must
  // differ.
  const pictures = new Map(palettes.map(({ name, data }) => [name, palettePicture(data)]));
  const rows = palettes.map(({ name }) => [name, name] as const);
  return html`<h3 class="sp-sub dp-head">Vorlagen${design && html`<small>eigenes Design aktiv</small>`}</h3>
    ${choices(
      'palette',
      tiles(
        rows,
        (name) => name === chosen,
        'data-v',
        (name) => pictures.get(name) ?? html``,
      ),
    )}`;
}

function drawThemes(): Markup {
  // With a studio design in force this is `false`, which equals no id, so no theme is marked
  // beside it. Without one the root's `data-theme` counts, or `dark` where none is set.
  const current =
    !window.KavoronDesignStudio?.current() && (document.documentElement.dataset['theme'] ?? 'dark');
  const rows = THEMES.map(({ id, name }) => [id, name] as const);
  return html`<h3 class="sp-sub dp-head">Klassisch</h3>
    ${choices(
      'theme',
      tiles(rows, (id) => id === current, 'data-v', themePicture),
    )}`;
}

/** Shows which palette or theme is in force. */
function drawChoices(): void {
  const box = byId('dpBox');
  // Read before the redraw, which may replace the focused tile; afterwards the tile with the same
  // value gets the focus back, so that keyboard users keep their place. Palette names may hold
  // quotes or brackets, hence the escaping in the selector.
  const focused = box.querySelector<HTMLElement>('.sp-tile:focus')?.dataset['v'];
  const studio = window.KavoronDesignStudio;
  redraw(box, html`${studio && html`${studioCard}${drawPalettes(studio)}`}${drawThemes()}`);
  if (focused) box.querySelector<HTMLElement>(`[data-v="${CSS.escape(focused)}"]`)?.focus();
}

provide(page, {
  applyTheme(id) {
    // Set before the drawing, because `drawThemes` reads the theme in force back from this
    // attribute.
    document.documentElement.dataset['theme'] = id;
    writeText('kavoron_theme', id);
    drawChoices();
    haptic();
  },
});

export function startDesignPage(): void {
  // This creates `dpBox`, which `drawChoices` looks up, so `applyTheme` relies on this having run.
  const box = addCard('design', html`<section class="card" id="dpBox"></section>`);
  handleActions(box, {
    studio() {
      // The call toggles, so without the check it would open settings that are closed.
      if (state.settingsOpen) page.toggleSettingsPanel();
      window.KavoronDesignStudio?.open();
    },
    palette({ event }) {
      const studio = window.KavoronDesignStudio;
      const palette = studio?.palettes.find(({ name }) => name === chosenIn(event));
      // Applied before the redraw, which asks the studio for its current design to find the tile
      // to mark.
      if (palette) studio?.apply(palette.data);
      drawChoices();
    },
    theme({ event }) {
      const id = chosenIn(event);
      if (id) page.applyTheme(id);
    },
  });
  // The box stays empty until the page is first shown or a theme is applied. The tiles are
  // refreshed after the drawing, once they exist.
  settingsPage('design').addEventListener('shown', () => {
    drawChoices();
    refreshTiles();
  });
  window.addEventListener('kavoron-design-changed', () => {
    // While another section is on, nothing is drawn; the `shown` handler catches up later.
    if (isSectionOn('design')) drawChoices();
  });
}
