/** The pictures of badges and ranks: medals made from a few common parts, and their symbols alone for small sizes. */
import { type BadgeSymbol, symbols } from './badge-symbols';

/** The lit upper end of a colour, the colour, and its depth. */
type Metal = readonly [light: string, main: string, deep: string];

/**
 * The key check of "satisfies" holds every entry to three colours yet keeps the names literal,
 * which "keyof typeof metals" below relies on. Silver is the one metal whose light end is pure
 * white, and smallBadge tests for exactly that string.
 */
const metals = {
  copper: ['#ffc79a', '#d9743a', '#5a2413'],
  silver: ['#ffffff', '#a3b3cc', '#333f58'],
  gold: ['#fff0a8', '#f2b01e', '#6b3a05'],
  green: ['#b4f8cf', '#22b573', '#07402c'],
  teal: ['#aef5f0', '#14a8b5', '#053e4a'],
  blue: ['#b3dcff', '#2f80f5', '#0b2a6b'],
  indigo: ['#c9ccff', '#6366f1', '#211f70'],
  violet: ['#e6ccff', '#9a4bf2', '#3a1170'],
  pink: ['#ffcfe4', '#ef3f8f', '#640f3b'],
  red: ['#ffc5bd', '#f04a3e', '#66110f'],
  orange: ['#ffdcae', '#f77f1b', '#6b2605'],
} satisfies Record<string, Metal>;

/** The medal's outline tells the badge's group; drawn with a thick round line, it has soft corners. */
const outlines = {
  disc: 'M48 8A40 40 0 1 1 47.99 8z',
  sleeve: 'M15 20Q15 15 20 15H76Q81 15 81 20V76Q81 81 76 81H20Q15 81 15 76z',
  bubble: 'M33 11H63L85 33V63L63 85H33L11 63V33z',
  crest: 'M48 8 83 27V69L48 88 13 69V27z',
  rosette: rosette(12, 41, 35.5),
};

/**
 * Being a declared function it is hoisted, so the table above can call it while the module loads.
 * Corners alternate between the two radii, clockwise from the top: with 12 points there are 24,
 * the first at "48.0 7.0", the second 15 degrees on at "57.2 13.7".
 */
function rosette(points: number, outer: number, inner: number): string {
  const corners = Array.from({ length: points * 2 }, (_, index) => {
    const angle = (index / points) * Math.PI;
    const radius = index % 2 === 0 ? outer : inner;
    return `${(48 + radius * Math.sin(angle)).toFixed(1)} ${(48 - radius * Math.cos(angle)).toFixed(1)}`;
  });
  return `M${corners.join('L')}z`;
}

/**
 * The count is the number written on the medal; without one the symbol is drawn larger and
 * centred.
 */
type Look = readonly [outline: keyof typeof outlines, metal: keyof typeof metals, count?: number];

/**
 * Each id needs an entry of the same name in the symbols table. Both are keyed by plain strings,
 * so the compiler does not notice a missing partner; badgeOf throws when such a badge is drawn.
 */
export const looks: Readonly<Record<string, Look>> = {
  hours_1: ['disc', 'copper', 1],
  hours_10: ['disc', 'silver', 10],
  hours_50: ['disc', 'gold', 50],
  hours_100: ['disc', 'green', 100],
  hours_250: ['disc', 'blue', 250],
  hours_500: ['disc', 'violet', 500],
  hours_1000: ['disc', 'red', 1000],
  night: ['disc', 'indigo'],
  morning: ['disc', 'orange'],
  marathon: ['disc', 'teal'],
  plays_1000: ['disc', 'blue'],
  plays_10000: ['disc', 'gold'],
  explorer: ['disc', 'green'],
  explorer_500: ['disc', 'violet'],
  lib_50: ['sleeve', 'copper', 50],
  lib_250: ['sleeve', 'silver', 250],
  lib_1000: ['sleeve', 'gold', 1000],
  likes_100: ['sleeve', 'pink', 100],
  likes_500: ['sleeve', 'red', 500],
  likes_1000: ['sleeve', 'gold', 1000],
  album_fan: ['sleeve', 'teal'],
  smart_fan: ['sleeve', 'violet'],
  eq_fan: ['sleeve', 'blue'],
  friends_1: ['bubble', 'blue'],
  friends_10: ['bubble', 'gold'],
  chat_100: ['bubble', 'green'],
  designer: ['bubble', 'violet'],
  radio: ['bubble', 'orange'],
  helper: ['bubble', 'red'],
  onair_fan: ['bubble', 'pink'],
  dj_live: ['bubble', 'teal'],
  dj_10h: ['bubble', 'indigo'],
  age_30: ['rosette', 'green'],
  age_180: ['rosette', 'teal'],
  age_365: ['rosette', 'gold'],
  halloween: ['rosette', 'orange'],
  xmas: ['rosette', 'green'],
  newyear: ['rosette', 'gold'],
  summer: ['rosette', 'pink'],
  valentine: ['rosette', 'red'],
  admin: ['crest', 'teal'],
  quest_10: ['crest', 'copper', 10],
  quest_100: ['crest', 'silver', 100],
  quest_500: ['crest', 'gold', 500],
  streak_7: ['crest', 'orange', 7],
  streak_30: ['crest', 'violet', 30],
  streak_100: ['crest', 'red', 100],
  level_10: ['crest', 'green', 10],
  level_25: ['crest', 'blue', 25],
  level_50: ['crest', 'pink', 50],
};

/** By rank, from the first. */
const rankMetals: readonly (keyof typeof metals)[] = [
  'copper',
  'silver',
  'green',
  'teal',
  'blue',
  'violet',
  'pink',
  'red',
  'gold',
];

/**
 * Ranks count from 1, so rank 1 reads index 0, copper, and rank 9 gold. A rank outside the list
 * falls back to silver.
 */
const metalOf = (rank: number): Metal => metals[rankMetals[rank - 1] ?? 'silver'];

function badgeOf(id: string): {
  outline: keyof typeof outlines;
  metal: Metal;
  count: number | undefined;
  symbol: BadgeSymbol;
} {
  // The empty list lets an unknown id unpack into undefined values, so the check below reports it
  // by name instead of the unpacking failing first.
  const [outline, metal, count] = looks[id] ?? [];
  const symbol = symbols[id];
  if (!outline || !metal || !symbol) throw new Error(`No badge "${id}"`);
  return { outline, metal: metals[metal], count, symbol };
}

/**
 * Two decimals are finer than the eye can tell on these grids, and they keep long float remainders
 * out of the markup.
 */
const round = (value: number): number => Math.round(value * 100) / 100;

/** A colour so far on the way to another one. */
function mix(from: string, to: string, share: number): string {
  // Index 0, 1 or 2 picks red, green or blue as two hex digits, so the colour must already be in
  // its six-digit form; that is why the calls pass it through wide first.
  const part = (color: string, index: number) =>
    Number.parseInt(color.slice(1 + index * 2, 3 + index * 2), 16);
  // A short colour has length 4 with its hash sign: "#fff" gets each digit doubled and becomes
  // "#ffffff".
  const wide = (color: string) => (color.length === 4 ? color.replace(/[^#]/g, '$&$&') : color);
  const parts = [0, 1, 2].map((index) => {
    const start = part(wide(from), index);
    // With red going from d9 (217) to ff (255) at a share of 0.3, the sum is 228.4, rounded to
    // 228, or e4. The padding keeps a value below 16 at two digits; without it the colour would
    // come out too short. Shares belong between 0 and 1, or a channel can leave the two-digit
    // range.
    return Math.round(start + (part(wide(to), index) - start) * share)
      .toString(16)
      .padStart(2, '0');
  });
  return `#${parts.join('')}`;
}

/** Digits of round strokes, 6 wide and 10 high. */
const digits = [
  'M3 0a3 3 0 0 1 3 3v4a3 3 0 0 1-6 0V3a3 3 0 0 1 3-3z',
  'M0 2.2 2.8 0V10',
  'M.2 2.8A2.9 2.9 0 0 1 6 3c0 2.6-5.8 4-5.8 7H6',
  'M.5 1.5A2.8 2.5 0 1 1 3 4.9 2.9 2.6 0 1 1 .2 8.4',
  'M4.6 10V0L0 7.2h6.2',
  'M5.6 0H1L.6 4.5a3 2.9 0 1 1-.4 4',
  'M5 .2C2 1.6 0 4.2 0 7a3 3 0 1 0 3-3A3 3 0 0 0 .2 6',
  'M0 0h6L2.2 10',
  'M3 4.7a2.5 2.35 0 1 1 .01 0M3 4.7a3 2.65 0 1 0 .01 0',
  'M1 9.8C4 8.4 6 5.8 6 3a3 3 0 1 0-3 3 3 3 0 0 0 2.8-2',
];

/**
 * Sets the digits side by side from x = 0 and also returns the total width, which callers need to
 * centre the number. Only whole numbers from 0 up work, since a sign or a point has no entry among
 * the digits.
 */
function numberPath(value: number): { path: string; width: number } {
  const characters = [...String(value)].map(Number);
  let x = 0;
  const parts = characters.map((digit) => {
    const part = `<path transform="translate(${x})" d="${digits[digit]}"/>`;
    // A digit advances by its own width plus a gap of 3.2: 2.8 + 3.2 for the narrow 1, 6 + 3.2 for
    // the others.
    x += digit === 1 ? 6 : 9.2;
    return part;
  });
  // The gap after the last digit is taken off again. For 10 that is 6 + 9.2 - 3.2 = 12.
  return { path: parts.join(''), width: x - 3.2 };
}

/** A symbol with its cuts, in the colours of the group around it. */
function drawn({ body, cut }: BadgeSymbol): string {
  if (!cut) return body;
  // White in the mask keeps the body and black removes it. The white square reaches one unit
  // beyond the grid so that strokes at its edge survive. The mask has a fixed id, so a picture can
  // hold one cut symbol; embossed repeats it by reference rather than by a second copy.
  return `<mask id="m"><path d="M-1-1h26v26H-1z" fill="#fff" stroke="none"/><g fill="#000" stroke="#000">${cut}</g></mask><g mask="url(#m)">${body}</g>`;
}

/**
 * No width or height is given, only the view box, so the picture takes its size from where it is
 * shown.
 */
const svg = (size: number, content: string): string =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${size} ${size}">${content}</svg>`;

/**
 * Spreads the colours evenly: four of them land at 0, 0.33, 0.67 and 1. At least two are needed,
 * as a single one would divide zero by zero.
 */
const stopsOf = (colors: readonly string[]): string =>
  colors
    .map((color, index) => `<stop offset="${round(index / (colors.length - 1))}" stop-color="${color}"/>`)
    .join('');

/**
 * Runs straight down in the coordinates of whatever is painted, not of its bounding box. A box
 * gradient would fail on a straight vertical or horizontal stroke, whose box has no width or no
 * height.
 */
const gradient = (id: string, height: number, ...colors: string[]): string =>
  `<linearGradient id="${id}" gradientUnits="userSpaceOnUse" x2="0" y2="${height}">${stopsOf(colors)}</linearGradient>`;

/** Light that falls on the upper part. */
const glow = (id: string, ...colors: string[]): string =>
  `<radialGradient id="${id}" gradientUnits="userSpaceOnUse" cx="48" cy="14" r="84">${stopsOf(colors)}</radialGradient>`;

/** A rim, a groove, and the face within. */
function medal(outline: string, [light, main, deep]: Metal): string {
  // Shrinks the shared outline about the middle of the 96 grid: at 0.88 it is moved by 48 - 48 ×
  // 0.88 = 5.76 both ways. The outline itself carries no paint, so each use can bring its own.
  const within = (scale: number, paint: string) =>
    `<use href="#o"${scale < 1 ? ` transform="translate(${round(48 - 48 * scale)} ${round(48 - 48 * scale)})scale(${scale})"` : ''} fill="${paint}" stroke="${paint}"/>`;
  // The three layers go from large to small, each covering the middle of the one before, so their
  // order matters. The 12 wide stroke adds 6 outside the outline: the disc of radius 40 reaches 46
  // and still fits the half width of 48.
  return `<defs>${gradient('r', 96, light, main, mix(main, deep, 0.75), mix(main, light, 0.3))}${glow('f', mix(main, light, 0.42), main, mix(main, deep, 0.72))}<path id="o" d="${outline}" stroke-width="12" stroke-linejoin="round"/></defs>${within(1, 'url(#r)')}${within(0.88, mix(main, deep, 0.8))}${within(0.85, 'url(#f)')}`;
}

/** Puts a drawing in place, light with a shadow below it. */
function embossed(
  drawing: string,
  [light, , deep]: Metal,
  place: string,
  height: number,
  drop: number,
): string {
  // The drawing is written once, inside the shadow, and used again on top. Its group "y" has no
  // paint of its own, so it inherits the dark colour in the shadow and the gradient in the second
  // use. Height and drop are in the drawing's own units, because both apply inside the placing
  // transform.
  return `${gradient('s', height, '#fff', '#fff', light)}<g transform="${place}" stroke-linecap="round" stroke-linejoin="round"><g transform="translate(0 ${drop})" fill="${deep}" stroke="${deep}" opacity=".5"><g id="y">${drawing}</g></g><use href="#y" fill="url(#s)" stroke="url(#s)"/></g>`;
}

/** Hours stand in the middle, as large as they can; the record around them is heard so far. */
function hoursMedal(count: number, heard: number, metal: Metal): string {
  const { path, width } = numberPath(count);
  // The number may be 42 wide, which stays clear of the ring's inner edge at 29.25 from the
  // centre. A 1 is capped at 2.7, while 1000, being 30.4 wide, gets 42 / 30.4, about 1.38.
  const scale = Math.min(2.7, 42 / width);
  const place = `translate(${round(48 - (width * scale) / 2)} ${round(48 - 5 * scale)})scale(${round(scale)})`;
  const number = `<g fill="none" stroke-width="${count > 99 ? 2.2 : 2.5}">${path}</g>`;
  // The dash is the heard share of the circumference, and the gap after it is a full circumference
  // so that no second dash appears. For 1/8 that is 25.13 of 201.06. A circle's stroke starts at
  // three o'clock, hence the quarter turn back to the top.
  const length = round(2 * Math.PI * 32);
  return `${medal(outlines.disc, metal)}<g fill="none" stroke="#fff" stroke-width="5.5"><circle cx="48" cy="48" r="32" opacity=".25"/><circle cx="48" cy="48" r="32" stroke-linecap="round" stroke-dasharray="${round(length * heard)} ${length}" transform="rotate(-90 48 48)"/></g>${embossed(number, metal, place, 10, 0.6)}`;
}

export function largeBadge(id: string): string {
  const { outline, metal, count, symbol } = badgeOf(id);
  if (count && symbol.heard) return svg(96, hoursMedal(count, symbol.heard, metal));
  // A count needs room below: the symbol then spans 19 to 19 + 24 × 1.75 = 61, and the number
  // starts at 67. Without a count it is centred, from 23.4 down.
  const scale = count ? 1.75 : 2.05;
  const top = count ? 19 : 48 - 12 * scale;
  const place = `translate(${round(48 - 12 * scale)} ${round(top)})scale(${scale})`;
  return svg(
    96,
    medal(outlines[outline], metal) +
      embossed(drawn(symbol), metal, place, 24, 0.8) +
      (count ? plate(count, metal) : ''),
  );
}

/**
 * The same strokes are drawn twice, wide and dark beneath thin and white, so the number stands out
 * from the metal.
 */
function plate(count: number, [, , deep]: Metal): string {
  const { path, width } = numberPath(count);
  const scale = 1.1;
  return `<g transform="translate(${round(48 - (width * scale) / 2)} 67)scale(${scale})" fill="none" stroke-linecap="round" stroke-linejoin="round"><g stroke="${deep}" stroke-width="5" opacity=".45">${path}</g><g stroke="#fff" stroke-width="2.3">${path}</g></g>`;
}

export function smallBadge(id: string): string {
  const { metal, symbol } = badgeOf(id);
  const [light, main, deep] = metal;
  const paint = gradient('s', 24, mix(main, light, 0.55), main, mix(main, deep, 0.12));
  // The colour attribute feeds the "currentColor" of a record's heard slice, which would otherwise
  // blend with the disc. Where the light end is pure white it is moved further towards the main
  // colour, 0.25 instead of 0.08.
  return svg(
    24,
    `${paint}<g${symbol.heard ? ` color="${mix(light, main, light === '#ffffff' ? 0.25 : 0.08)}"` : ''} fill="url(#s)" stroke="url(#s)" stroke-linecap="round" stroke-linejoin="round">${drawn(symbol)}</g>`,
  );
}

const SHIELD = 'M12 2.2 21 5v7c0 5-3.5 8.3-9 10.2C6.5 20.3 3 17 3 12V5z';

/**
 * The rank is a single digit that indexes the digit shapes directly. A digit is 6 × 1.2 = 7.2 wide
 * and starts at 8.4, which centres it on 12; the narrower 1 starts at 10 instead.
 */
export function smallRank(rank: number): string {
  const [light, main, deep] = metalOf(rank);
  return svg(
    24,
    `${gradient('s', 24, mix(main, light, 0.55), main, mix(main, deep, 0.2))}<path d="${SHIELD}" fill="url(#s)" stroke="url(#s)" stroke-width="2.4" stroke-linejoin="round"/><path d="${digits[rank]}" transform="translate(${rank === 1 ? 10 : 8.4} 6)scale(1.2)" fill="none" stroke="#fff" stroke-width="2.3" stroke-linecap="round" stroke-linejoin="round"/>`,
  );
}

/**
 * Drawn around its own base near the origin, so that turning it swings the tip and leaves the base
 * in place.
 */
const LEAF = 'M0 2C7-4 7-13 0-20-7-13-7-4 0 2z';
const CROWN = 'M33 19 29 4l10 7 9-9 9 9 10-7-4 15z';

/** The higher the rank, the longer the laurel; the last three wear a crown. */
export function largeRank(rank: number): string {
  const metal = metalOf(rank);
  const [light, main, deep] = metal;
  // Rank 1 has no leaf and rank 7 reaches the limit of six. Each leaf is moved to 33 above the
  // point (48, 50) and swung round it, from 166 degrees near the foot in steps of 22 up to 56 on
  // the right side.
  const leaves = Array.from(
    { length: Math.min(6, rank - 1) },
    (_, index) =>
      `<path d="${LEAF}" transform="rotate(${166 - index * 22} 48 50)translate(48 17)rotate(-58)scale(.88)"/>`,
  ).join('');
  // The matrix mirrors x to 96 - x for the left half. For rank 1 the leaves are an empty string,
  // which passes through and adds nothing.
  const laurel =
    leaves &&
    `<g fill="${mix(main, light, 0.5)}" stroke="${mix(main, deep, 0.55)}"><g id="w">${leaves}</g><use href="#w" transform="matrix(-1 0 0 1 96 0)"/></g>`;
  // Up to rank 6 this is false, so the template below needs its fallback to an empty string;
  // otherwise the word "false" would end up in the picture.
  const crown =
    rank > 6 &&
    `${gradient('c', 20, '#fff0a8', '#f2b01e')}<path d="${CROWN}" fill="url(#c)" stroke="#8a4d08" stroke-width="1.5" stroke-linejoin="round"/>`;
  const outline = 'M48 20 74 28V49C74 63 63 73 48 80 33 73 22 63 22 49V28z';
  const place = `translate(${round(48 - (rank === 1 ? 1.4 : 3) * 3)} 34)scale(3)`;
  const digit = `<path d="${digits[rank]}" fill="none" stroke-width="2.3"/>`;
  // The order is from back to front: the medal covers the inner ends of the leaves, the crown lies
  // over the medal's upper rim, and the digit comes last.
  return svg(96, `${laurel}${medal(outline, metal)}${crown || ''}${embossed(digit, metal, place, 10, 0.5)}`);
}
