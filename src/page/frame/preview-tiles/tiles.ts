/**
 * Tiles to choose from, each with a small picture of what the choice looks like. A box of them that `addTilePicker`
 * fills always shows the choice in force:
 *
 *     addTilePicker(byId('fsThemePicker'), { rows: FULLSCREEN_DESIGNS, picture, current, choose });
 */
import './tiles.css';
import type { TileRow } from '../../facades/frame';
import { setPressed } from '../../ui/controls/pressed';
import { html, type Markup, render } from '../../ui/markup/markup';

export const FULLSCREEN_DESIGNS: readonly TileRow[] = [
  ['cover', 'Cover', 'ruhig, Farben vom Cover'],
  ['ring', 'Neon-Ring', 'leuchtet im Beat'],
  ['bars', 'Balken', 'klassischer Equalizer'],
  ['particles', 'Partikel', 'Funken im Takt'],
  ['wave', 'Wellen', 'fließende Linie'],
  ['aura', 'Aura', 'weiches Leuchten'],
];
export const BAR_POSITIONS: readonly TileRow[] = [
  ['top', 'Leiste oben', 'über der Musik'],
  ['bottom', 'Leiste unten', 'unter der Musik'],
];
export const SIDEBAR_MODES: readonly TileRow[] = [
  ['full', 'Normal', 'mit Beschriftung'],
  ['compact', 'Kompakt', 'nur Symbole, mehr Platz'],
];

/** The attribute named `attribute` carries a tile's value. */
export function tiles(
  rows: readonly TileRow[],
  isOn: (value: string) => boolean,
  attribute: string,
  picture: (value: string) => Markup,
  extraClass = '',
): Markup {
  return html`<div class="sp-tiles ${extraClass}">${rows.map(([value, name, subtitle]) => {
    const on = isOn(value);
    return html`<button type="button" class="sp-tile ${on && 'on'}" aria-pressed="${String(on)}" ${attribute}="${value}">
      ${picture(value)}<span class="sp-tile-text"><b>${name}</b>${subtitle && html`<small>${subtitle}</small>`}</span>
    </button>`;
  })}</div>`;
}

/** The value of the tile that was pressed; their attribute is "data-v". */
export function chosenIn({ target }: Event): string | undefined {
  const tile = target instanceof Element ? target.closest<HTMLElement>('[data-v]') : null;
  return tile?.dataset['v'];
}

interface TilePicker {
  rows: readonly TileRow[];
  picture(value: string): Markup;
  current(): string;
  choose(value: string): void;
  extraClass?: string;
}

const pickers = new Map<HTMLElement, TilePicker>();

export function addTilePicker(box: HTMLElement, picker: TilePicker): void {
  const { rows, picture, current, choose, extraClass } = picker;
  render(
    box,
    tiles(rows, (value) => value === current(), 'data-v', picture, extraClass),
  );
  box.addEventListener('click', (event) => {
    const value = chosenIn(event);
    if (!value) return;
    choose(value);
    refreshTiles();
  });
  pickers.set(box, picker);
}

/** Marks what is in force, also when it was chosen elsewhere. */
export function refreshTiles(): void {
  for (const [box, { current }] of pickers) {
    for (const tile of box.querySelectorAll<HTMLElement>('.sp-tile')) {
      setPressed(tile, tile.dataset['v'] === current());
    }
  }
}
