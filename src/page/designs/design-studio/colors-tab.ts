/** The design studio's tab of colours: each of the five with a picker, and all of them at a glance. */
import type { ThemeDraft } from '../../facades/designs';
import { html, type Markup } from '../../ui/markup/markup';
import { PALETTE_FIELDS } from '../design-record/theme-draft';
import { chips, colorRows, note, section } from './design-studio-controls';

/**
 * Derived from the list, so that a field added there makes the compiler ask for its entry in
 * `CATEGORIES`.
 */
type PaletteField = (typeof PALETTE_FIELDS)[number];
type Swatch = readonly [color: string, name: string];

interface Category {
  /** On the narrow switch between them. */
  short: string;
  /**
   * Names the picker and the row under 'Alle Farben'. It may be longer than `short`: 'Gedämpfter
   * Text' against 'Text'.
   */
  title: string;
  hint: string;
  swatches: readonly Swatch[];
}

/**
 * Swatches are written as `readColor` gives colours, "#" and capitals. `showValues` compares the
 * strings strictly, so '#00d9ff' would not show as pressed for a design that holds '#00D9FF'.
 */
const CATEGORIES: Readonly<Record<PaletteField, Category>> = {
  accent: {
    short: 'Akzentfarbe',
    title: 'Akzentfarbe',
    hint: 'Buttons, Symbole, aktiver Bereich, Fortschrittsbalken',
    swatches: [
      ['#00D9FF', 'Cyan'],
      ['#7C6CFF', 'Violet'],
      ['#33D999', 'Grün'],
      ['#FF5F8F', 'Pink'],
      ['#FFB020', 'Orange'],
      ['#FA2D48', 'Apple Rot'],
    ],
  },
  panel: {
    short: 'Kartenfarbe',
    title: 'Kartenfarbe',
    hint: 'Seitenleiste, Zeilen, Kacheln und Felder',
    swatches: [
      ['#12141C', 'Navy'],
      ['#171718', 'Graphit'],
      ['#16131E', 'Violet-Dunkel'],
      ['#101714', 'Grün-Dunkel'],
      ['#191512', 'Warm-Dunkel'],
    ],
  },
  background: {
    short: 'Hintergrund',
    title: 'Hintergrund',
    hint: 'Die Fläche hinter allen Ansichten',
    swatches: [
      ['#0A0B10', 'Fast-Schwarz'],
      ['#050505', 'Reines Schwarz'],
      ['#0D0A12', 'Violet-Schwarz'],
      ['#080D0A', 'Grün-Schwarz'],
      ['#0F0B09', 'Warm-Schwarz'],
    ],
  },
  line: {
    short: 'Rahmen',
    title: 'Rahmen',
    hint: 'Trennlinien und Umrandungen',
    swatches: [
      ['#23283A', 'Blaugrau'],
      ['#2E2E30', 'Neutral'],
      ['#004D59', 'Cyan-Rahmen'],
      ['#403366', 'Violet-Rahmen'],
      ['#473826', 'Warm-Rahmen'],
    ],
  },
  muted: {
    short: 'Text',
    title: 'Gedämpfter Text',
    hint: 'Untertitel, Künstler, Metadaten',
    swatches: [
      ['#8A8F9C', 'Graublau'],
      ['#8C8C8C', 'Neutralgrau'],
      ['#73999E', 'Cyan-Grau'],
      ['#9487A6', 'Violet-Grau'],
      ['#9E8F80', 'Warmgrau'],
    ],
  },
};

/**
 * Kept for as long as the page lives, so the tab comes back with the category that was shown last.
 */
let category: PaletteField = 'accent';

/**
 * An unknown name leaves the category as it is, so `CATEGORIES[category]` has an entry for sure.
 */
export function chooseCategory(field: string): void {
  category = PALETTE_FIELDS.find((known) => known === field) ?? category;
}
export const chosenCategory = (): string => category;

/**
 * The picker and the hex field carry no value in their markup and get it from `showDraft`. The
 * rows under 'Alle Farben' do hold their colours, so `showDraft` does not reach them: during a
 * drag they wait for the redraw that "settle" brings.
 */
export function colorsTab(design: ThemeDraft): readonly Markup[] {
  const { title, hint, swatches } = CATEGORIES[category];
  return [
    chips(
      'category',
      PALETTE_FIELDS.map((field) => [field, CATEGORIES[field].short] as const),
      'tabs',
    ),
    note(hint),
    html`<div class="ds-card">${colorRows(category, ['dsColor', 'dsHex'], title, 'Frei wählen oder Hex eingeben', swatches)}</div>`,
    section(
      'Alle Farben',
      ...PALETTE_FIELDS.map(
        (field) => html`<button type="button" class="ds-row" data-click="category ${field}">
          <i class="ds-color" style="background:${design[field]}"></i>
          <span class="ds-caption"><b>${CATEGORIES[field].title}</b></span><code class="no-i18n">${design[field]}</code>
        </button>`,
      ),
    ),
  ];
}
