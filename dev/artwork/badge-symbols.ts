/** What the badges show: one bold symbol each, on a grid of 24 × 24 that it fills. */

export interface BadgeSymbol {
  /**
   * Markup without fill or stroke colours, so that the surrounding group decides them; the same
   * symbol can then serve as shadow, light drawing and small icon. The one exception is a record's
   * slice, which takes the current text colour.
   */
  body: string;
  /** What is taken out of the body. */
  cut?: string;
  /** How much of a record has been heard, from 0 to 1. */
  heard?: number;
}

/** Filled, with round corners. */
const solid = (d: string, width = 1.6): string => `<path d="${d}" stroke-width="${width}"/>`;
/**
 * The group around a symbol sets a fill, and an open path would inherit it and be filled between
 * its ends; hence the explicit "none".
 */
const line = (d: string, width = 3): string => `<path d="${d}" fill="none" stroke-width="${width}"/>`;
/**
 * Without the inherited stroke the radius is exact, which matters for holes and for discs that
 * have to fit together.
 */
const disc = (x: number, y: number, r: number): string =>
  `<circle cx="${x}" cy="${y}" r="${r}" stroke="none"/>`;
/**
 * The stroke lies half inside and half outside the radius: 9.3 with a width of 3.2 reaches 10.9
 * from the centre.
 */
const ring = (x: number, y: number, r: number, width = 3): string =>
  `<circle cx="${x}" cy="${y}" r="${r}" fill="none" stroke-width="${width}"/>`;
/**
 * Uses opacity rather than a paler colour, so the part keeps whatever paint the group gives it.
 */
const faint = (part: string): string => `<g opacity=".42">${part}</g>`;
/**
 * The part is scaled first and moved afterwards, so x and y tell where its own origin lands.
 * Strokes shrink with it: a width of 1.6 at a scale of 0.52 is about 0.83.
 */
const shrunk = (part: string, scale: number, x: number, y: number): string =>
  `<g transform="translate(${x} ${y})scale(${scale})">${part}</g>`;

const round = (value: number): number => Math.round(value * 100) / 100;

/** A point at a share of the way round the clock. */
function onCircle(share: number, radius: number, x = 12, y = 12): string {
  // A share of 0 is at the top and growing shares go clockwise, since sine moves right and the
  // cosine is taken off y. A quarter at radius 11 gives "23 12".
  const angle = share * 2 * Math.PI;
  return `${round(x + radius * Math.sin(angle))} ${round(y - radius * Math.cos(angle))}`;
}

/**
 * Alternates long and short corners, starting with a point straight up. Five points give ten
 * corners, each a tenth of the circle on from the last. An outer radius of 10.4 around (12, 12.8)
 * puts the first at "12 2.4".
 */
function star(points: number, outer: number, inner: number, x = 12, y = 12): string {
  const corners = Array.from({ length: points * 2 }, (_, index) =>
    onCircle(index / points / 2, index % 2 === 0 ? outer : inner, x, y),
  );
  return `M${corners.join('L')}z`;
}

/**
 * Every ray is a separate open stroke, so the result has to go through line; a filled shape would
 * show nothing. Eight rays from 5.5 to 10.4 stand 45 degrees apart, and the first is "M12 6.5L12
 * 1.6".
 */
const rays = (count: number, from: number, to: number, x = 12, y = 12): string =>
  Array.from(
    { length: count },
    (_, index) => `M${onCircle(index / count, from, x, y)}L${onCircle(index / count, to, x, y)}`,
  ).join('');

/** A record of which a part has been heard. */
function record(heard: number): BadgeSymbol {
  // The slice goes from the centre to the top, clockwise along the rim and back. Its first arc
  // flag must be 1 beyond one half, as for 5/8, or the short way round would be drawn. A full
  // record gets no slice: the arc would end where it starts, and SVG drops such an arc.
  const part =
    heard < 1 &&
    `<path d="M12 12V1A11 11 0 ${heard > 0.5 ? 1 : 0} 1 ${onCircle(heard, 11)}z" fill="currentColor" stroke="none"/>`;
  // The slice follows the disc so that it lies on top, and the hole is cut through both. The share
  // is handed on as well, because largeBadge picks the ring of hours by it and draws that instead
  // of this body.
  return { body: disc(12, 12, 11) + (part || ''), cut: disc(12, 12, 3.2), heard };
}

/**
 * Path data alone, so that each symbol can choose its own stroke width, and the shape can serve as
 * a body or as a cut. It sits on the full grid around x = 12, so a shrunk copy is placed by its
 * corner, not by its middle.
 */
const HEART = 'M12 20.8C5.5 16.4 2 12.6 2 8.4A5.1 5.1 0 0 1 12 6.5 5.1 5.1 0 0 1 22 8.4c0 4.2-3.5 8-10 12.4z';
const FLAME =
  'M12.5 2c.5 4 6.5 6.5 6.5 12.5a7 7 0 0 1-14 0c0-3 1.5-5 3-6.5.3 1.7 1 2.7 2 3.2C9.5 7.5 10.5 4.5 12.5 2z';
/**
 * Head and shoulders are drawn around the origin, so x and y place the middle of the figure. At a
 * scale of 0.9 the shoulders reach about 7.1 to each side; two friends at 7.6 and 17 therefore
 * overlap, and the thin cut in friends_1 parts them.
 */
const person = (x: number, y: number, scale: number): string =>
  shrunk(disc(0, -5, 4.6) + solid('M-7 9c0-5 3-7.5 7-7.5S7 4 7 9z', 1.8), scale, x, y);
/**
 * Centred on the origin with ten units each way, so the offsets given to shrunk are the middle of
 * the spark.
 */
const SPARK = 'M0-10C1-3 3-1 10 0 3 1 1 3 0 10-1 3-3 1-10 0-3-1-1-3 0-10z';

/**
 * Keys must match those of the looks table. A cut is a real hole, not a painted shape: the medal's
 * face shows through it in a large badge and the page behind in a small one. The strokes are kept
 * thick because the same drawing has to hold at both sizes.
 */
export const symbols: Readonly<Record<string, BadgeSymbol>> = {
  hours_1: record(1 / 8),
  hours_10: record(1 / 4),
  hours_50: record(3 / 8),
  hours_100: record(1 / 2),
  hours_250: record(5 / 8),
  hours_500: record(3 / 4),
  hours_1000: record(1),
  night: {
    body: solid('M20.5 15.2A10 10 0 1 1 9.5 2.5a8 8 0 0 0 11 12.7z') + solid(star(4, 4, 1.3, 18.5, 5.5), 1),
  },
  morning: {
    body: solid('M5 17a7 7 0 0 1 14 0z') + line('M2 21.5h20M12 2v3.5M3.5 7.5l2 2M20.5 7.5l-2 2', 2.8),
  },
  marathon: { body: ring(12, 13.5, 8.2, 3.4) + line('M9.5 1.8h5M12 13.5V9.5M19.5 5l1.5 1.5', 3) },
  plays_1000: { body: solid('M3 5.5 11 12 3 18.5zM13 5.5 21 12 13 18.5z', 2.6) },
  plays_10000: {
    body: line('M6 2.5 9.5 9M18 2.5 14.5 9', 4) + disc(12, 15.5, 7.7),
    cut: solid(star(5, 4.2, 1.9, 12, 15.7), 0.8),
  },
  explorer: { body: disc(12, 12, 11), cut: solid('M17 7l-3 7-7 3 3-7z', 1) },
  explorer_500: {
    body:
      disc(12, 12, 7.2) +
      line('M5.5 13.5C2.5 16 1.5 18 2.3 18.9c1.6 1.7 7.2-1.3 12-5.7s8-9.6 6.6-11.1c-.9-1-3 .1-5.6 2', 2.2),
  },

  lib_50: {
    body:
      solid('M12 2.5 22 7.5 12 12.5 2 7.5z', 1.8) +
      line('M2.5 12.3 12 17l9.5-4.7M2.5 17 12 21.7 21.5 17', 2.6),
  },
  lib_250: { body: solid('M2.5 3.5h19V8h-19zM4 11h16v9.5H4z', 2.4), cut: line('M9.5 14.2h5', 2.4) },
  lib_1000: { body: line('M4 3.5v17M10 3.5v17M15.5 4.5l4.5 15.5', 4.6) },
  likes_100: { body: solid(HEART), cut: line('M12.5 4.5 9.5 9.5l5 3-3 4.5 1 5', 2) },
  likes_500: { body: shrunk(solid(HEART), 0.78, -0.8, -0.8) + shrunk(solid(HEART), 0.52, 11, 11.2) },
  likes_1000: { body: solid(HEART), cut: solid(star(5, 5, 2.3, 12, 11), 0.8) },
  album_fan: {
    body: line('M15 3.2a9 9 0 0 1 0 17.6', 3) + solid('M2.5 3.5h12v17h-12z', 2.4),
    cut: shrunk(disc(0, 0, 3), 1, 8.5, 12),
  },
  smart_fan: { body: shrunk(solid(SPARK, 1.6), 0.86, 9.6, 13.4) + shrunk(solid(SPARK, 2), 0.42, 18.8, 5) },
  eq_fan: {
    body:
      line('M5 2.5v19M12 2.5v19M19 2.5v19', 2.6) +
      disc(5, 15, 3.5) +
      disc(12, 7.5, 3.5) +
      disc(19, 13.5, 3.5),
  },

  friends_1: { body: person(7.6, 13, 0.9) + person(17, 13, 0.9), cut: line('M12.3 4v17', 1.2) },
  friends_10: { body: faint(person(4.8, 12, 0.62) + person(19.2, 12, 0.62)) + person(12, 12.8, 1) },
  chat_100: {
    body: solid(
      'M4 3.5h16a2 2 0 0 1 2 2v9a2 2 0 0 1-2 2h-8L6.5 21v-4.5H4a2 2 0 0 1-2-2v-9a2 2 0 0 1 2-2z',
      1.6,
    ),
    cut: disc(7.3, 10, 1.6) + disc(12, 10, 1.6) + disc(16.7, 10, 1.6),
  },
  designer: {
    body: solid(
      'M12 2C6 2 1.8 6.5 1.8 12S6 22 11 22c3 0 2.6-2.3 2-3.7-.7-1.7.3-3.3 2.2-3.3H18c2.5 0 4.2-1.6 4.2-4.2C22.2 5.5 17.5 2 12 2z',
      1.2,
    ),
    cut: disc(7, 12.8, 1.8) + disc(8.4, 7.6, 1.8) + disc(13.8, 6.3, 1.8) + disc(18, 9.6, 1.7),
  },
  radio: {
    body: solid('M2.5 9h19v12h-19z', 2.6) + line('M5.5 7.5 17 2', 2.4),
    cut: disc(8.3, 15, 3.4) + line('M15 12.8h3.5M15 17h3.5', 1.8),
  },
  helper: { body: disc(7.8, 7.8, 6.6) + line('M9 9l10.8 10.8', 5.4), cut: line('M7.4 7.4L1 1', 4.2) },
  onair_fan: {
    body:
      disc(12, 12, 3.4) +
      line(
        'M7 17.3a7.5 7.5 0 0 1 0-10.6M17 6.7a7.5 7.5 0 0 1 0 10.6M3.5 20.5a12 12 0 0 1 0-17M20.5 3.5a12 12 0 0 1 0 17',
        2.5,
      ),
  },
  dj_live: { body: disc(9.8, 13, 9) + line('M20.8 2.5v9L16.5 18', 2.8), cut: disc(9.8, 13, 2.8) },
  dj_10h: {
    body: line('M3.5 15v-2.5a8.5 8.5 0 0 1 17 0V15', 3) + solid('M2.5 14h4v7h-4zM17.5 14h4v7h-4z', 2.6),
  },

  age_30: {
    body:
      line('M12 21.5V12', 3) +
      solid(
        'M12 13C12 8 8.5 5.5 3 5.5 3 10.5 6.5 13 12 13zM12 11c0-5 3.5-7.5 9-7.5C21 8.5 17.5 11 12 11z',
        1.4,
      ),
  },
  age_180: {
    body:
      line('M12 22V5', 2.6) +
      solid(
        'M12 20c0-4-3-6-8.5-6C3.5 18 6.5 20 12 20zM12 20c0-4 3-6 8.5-6 0 4-3 6-8.5 6zM12 12.5c0-4-2.5-5.5-7-5.5 0 4 2.5 5.5 7 5.5zM12 12.5c0-4 2.5-5.5 7-5.5 0 4-2.5 5.5-7 5.5zM12 7c-2-2-2-3.5 0-5.5C14 3.5 14 5 12 7z',
        1,
      ),
  },
  age_365: {
    body:
      line('M12 22.3V14', 3.2) +
      disc(12, 6.8, 5.6) +
      disc(6.6, 11.5, 5.2) +
      disc(17.4, 11.5, 5.2) +
      disc(12, 12, 4.5),
  },
  halloween: {
    body:
      line('M12 6c0-2 .8-3.3 2.8-4', 2.6) +
      solid('M12 6.1c7 0 10.2 3.3 10.2 7.9S19 21.9 12 21.9 1.8 18.6 1.8 14 5 6.1 12 6.1z'),
    cut: solid(
      'M5.8 12.5 7.8 9.5 9.8 12.5zM14.2 12.5l2-3 2 3zM6.3 15.8c3.5 1.6 7.9 1.6 11.4 0-1 2.6-3 4-5.7 4s-4.7-1.4-5.7-4z',
      0.6,
    ),
  },
  xmas: { body: solid('M12 1.5 17 8h-2l4 5.5h-2.5L21 19H3l4.5-5.5H5L9 8H7z', 1.4) + line('M12 19v3', 3) },
  newyear: { body: line(rays(8, 5.5, 10.4), 2.8) + disc(12, 12, 2.6) },
  summer: {
    body: solid('M6 8.5a6 6 0 0 1 12 0V16H6z', 2) + line('M12 17v5', 3.2),
    cut: line('M10 8v4.5M14 8v4.5', 1.8),
  },
  valentine: { body: solid('M2.5 5h19v14.5h-19z', 2.4), cut: shrunk(solid(HEART, 1), 0.56, 5.3, 5.8) },
  admin: { body: line('M5.5 2.5v19M18.5 2.8 9.5 12l9 9.2', 4.6) },

  quest_10: { body: ring(12, 12, 9.3, 3.2) + disc(12, 12, 4.4) },
  quest_100: {
    body:
      solid('M6.5 2.5h11V9a5.5 5.5 0 0 1-11 0z', 1.8) +
      line('M5 4.5H2.5C2.5 8 4 9.5 6.5 10M19 4.5h2.5c0 3.5-1.5 5-4 5.5', 2.2) +
      line('M12 14v5M7.5 21h9', 3),
  },
  quest_500: { body: solid('M2 6.5 7.5 11 12 3l4.5 8L22 6.5 20 17H4z', 2) + line('M4.5 21h15', 2.8) },
  streak_7: { body: solid(FLAME, 1.2) },
  streak_30: { body: solid('M14 1.8 4 13.5h6.5L9.5 22.2 20 10h-7z', 1.8) },
  streak_100: { body: line('M7 12h10', 3.6) + line('M6 5.5v13M18 5.5v13', 4.2) + line('M2 9v6M22 9v6', 2.8) },
  level_10: { body: line('M4 12l8-8 8 8M4 20l8-8 8 8', 4) },
  level_25: { body: solid(star(5, 10.4, 4.8, 12, 12.8), 2) },
  level_50: {
    body: line(
      'M12 12c2-3 3.5-4.7 5.8-4.7a4.7 4.7 0 0 1 0 9.4C15.5 16.7 14 15 12 12s-3.5-4.7-5.8-4.7a4.7 4.7 0 0 0 0 9.4C8.5 16.7 10 15 12 12z',
      3.2,
    ),
  },
};
