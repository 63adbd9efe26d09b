// @vitest-environment happy-dom
import { beforeEach, expect, it } from 'vitest';
import { page, provide, state } from '../../core/page';
import { commitDesign, committedDesign } from './committed-design';
import { startDesignRecord } from './design-record';
import { PRESETS } from './presets';
import { DEFAULT_DESIGN, normalizeDesign, numberOf } from './theme-draft';

const root = document.documentElement;
const variable = (name: string) => root.style.getPropertyValue(name);
/**
 * Null when no design is kept, as after a classic theme has been applied.
 */
const stored = () => JSON.parse(localStorage['kavoron_theme_draft_v1'] ?? 'null');

// These two only set a value. What the tests expect beyond that, such as a design given up by
// `applyTheme`, comes with `startDesignRecord`, so they are provided before it runs.
provide(page, {
  applyTheme: (id) => (root.dataset['theme'] = id),
  setFsTheme: (style) => (state.fsTheme = style),
});
provide(state, { fsTheme: 'cover' });
startDesignRecord();
// A classic theme ends the design in force, so no test begins with the one before it.
beforeEach(() => page.applyTheme('dark'));

// Only six digits count, with or without "#" and spaces around them; the short form falls back to
// the default. The object can't even be turned into a text without an error.
it.each([
  ['00d9ff', '#00D9FF'],
  [' #abcdef ', '#ABCDEF'],
  ['#abc', DEFAULT_DESIGN.accent],
  ['red;}</style>', DEFAULT_DESIGN.accent],
  [{ toString: 1 }, DEFAULT_DESIGN.accent],
])('reads the colour %j as %s', (accent, expected) => {
  expect(normalizeDesign({ accent }).accent).toBe(expected);
});

it('makes whole what is missing or wrong, keeps what other platforms add, and always in one order', () => {
  for (const nothing of [null, undefined, 'text', [1]]) {
    expect(normalizeDesign(nothing)).toEqual(DEFAULT_DESIGN);
  }
  // `accent` is given last but comes out at its default place; the unknown `tv_mode` follows all
  // known fields.
  const design = normalizeDesign({ tv_mode: 1, viz_color_mode: 'disco', accent: '#123456' });
  expect(Object.keys(design)).toEqual([...Object.keys(DEFAULT_DESIGN), 'tv_mode']);
  expect(design.viz_color_mode).toBe('accent');

  const hostile = normalizeDesign({
    player_blur: '"><img>',
    lyrics_scale: { valueOf: 1 },
    art_corner_radius: 7,
  });
  const numbers = (['player_blur', 'lyrics_scale', 'art_corner_radius'] as const).map((field) =>
    numberOf(hostile, field),
  );
  expect(numbers).toEqual([90, 1, 7]);
});

// `isLight` draws its line at a luminance of 0.45: #B2B2B2 has about 0.445, #B3B3B3 about 0.451.
// For the logo, #00D9FF has a hue of 189 degrees, and 189 - 208 gives the turn of -19.
it.each([
  // The brightest dark background, and the darkest light one
  [{ background: '#B2B2B2' }, { '--text': '#ECEFF6' }, 'custom'],
  [
    { background: '#B3B3B3', panel: '#FFFFFF' },
    { '--text': '#14161C', '--panel-2': '#f2f2f2' },
    'custom-light',
  ],
  [
    { accent: '#00D9FF' },
    { '--on-accent': '#000000', '--logo-filter': 'hue-rotate(-19deg) saturate(1.20) brightness(1.10)' },
    'custom',
  ],
  [{ accent: '#FA2D48' }, { '--on-accent': '#FFFFFF', '--accent-soft': 'rgba(250, 45, 72, 0.16)' }, 'custom'],
  [{ accent: '#FFFFFF' }, { '--logo-filter': 'grayscale(1) brightness(1.7)' }, 'custom'],
  [{ accent: '#808080' }, { '--logo-filter': 'grayscale(1) brightness(1.1)' }, 'custom'],
  [{ player_blur: 5, lyrics_scale: 0 }, { '--fs-blur': '3px', '--lyrics-scale': '1' }, 'custom'],
])('shows %j by its variables', (fields, expected, theme) => {
  commitDesign(fields);
  // Reads back just the variables that the row names, so a row can leave out the rest.
  const shown = Object.fromEntries(Object.keys(expected).map((name) => [name, variable(name)]));
  expect([shown, root.dataset['theme']]).toEqual([expected, theme]);
});

it('gives every preset a text on its accent that can be read', () => {
  const luminance = (color: string) => {
    const [red = 0, green = 0, blue = 0] = (color.match(/[\da-f]{2}/gi) ?? []).map((pair) => {
      const share = Number.parseInt(pair, 16) / 255;
      // `luminanceOf` has 0.03928 here, with the same result for whole channel values: 10 / 255 is
      // below both limits, 11 / 255 above both.
      return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
    });
    return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
  };
  for (const { name, data } of PRESETS) {
    commitDesign(data);
    const [dark = 0, light = 0] = [data.accent, variable('--on-accent')].map(luminance).toSorted();
    // White on the brightest accent that `textOn` allows it, 0.3, gives 1.05 / 0.35 = 3; black on
    // anything brighter gives more than 7.
    expect((light + 0.05) / (dark + 0.05), name).toBeGreaterThan(3);
  }
});

it('goes back to the classic theme without a trace, and tells everybody once', () => {
  let told = 0;
  const count = () => told++;
  window.addEventListener('kavoron-design-changed', count);
  commitDesign({ cover_glow: true, ambient_enabled: false });
  expect([...document.body.classList]).toEqual(['kt-cover-glow', 'kt-no-ambient']);
  page.applyTheme('rose');
  // Two events: one for the commit, one for the way back. The style attribute may be empty or gone
  // altogether.
  expect([told, root.getAttribute('style') || '', root.dataset['theme']]).toEqual([2, '', 'rose']);
  expect([committedDesign(), stored(), document.body.className]).toEqual([null, null, '']);
  // The window is shared by the tests of this file, so the listener would go on counting.
  window.removeEventListener('kavoron-design-changed', count);
});

it("makes a fullscreen style that is chosen elsewhere the design's own", () => {
  commitDesign({ fs_visualizer_theme: 'aura' });
  expect(state.fsTheme).toBe('aura');
  // Called directly, not through `commitDesign`, yet both the stored design and the one in memory
  // have to follow.
  page.setFsTheme('bars');
  expect([stored().fs_visualizer_theme, committedDesign()?.fs_visualizer_theme]).toEqual(['bars', 'bars']);
});
