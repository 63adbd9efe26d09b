/** The frames around users' pictures. The picture is a disc of radius 50 in the middle; a frame lies around it. */

const REACH = 78.6;

const round = (value: number): number => Math.round(value * 10) / 10;

function point(degrees: number, radius: number): string {
  const angle = (degrees * Math.PI) / 180;
  return `${round(radius * Math.sin(angle))} ${round(-radius * Math.cos(angle))}`;
}

const around = (count: number, part: (degrees: number, index: number) => string): string =>
  Array.from({ length: count }, (_, index) => part((index * 360) / count, index)).join('');

const ring = (radius: number, width: number, paint: string, more = ''): string =>
  `<circle r="${radius}" stroke="${paint}" stroke-width="${width}"${more}/>`;

const arc = (from: number, to: number, radius: number): string =>
  `M${point(from, radius)}A${radius} ${radius} 0 ${to - from > 180 ? 1 : 0} 1 ${point(to, radius)}`;

/** Light from above on the left. */
const metal = (id: string, ...colors: string[]): string =>
  `<linearGradient id="${id}" gradientUnits="userSpaceOnUse" x1="-50" y1="-60" x2="50" y2="60">${colors
    .map((color, index) => `<stop offset="${round(index / (colors.length - 1))}" stop-color="${color}"/>`)
    .join('')}</linearGradient>`;

const mirrored = (part: string): string => `<g id="h">${part}</g><use href="#h" transform="scale(-1 1)"/>`;

const STAR = 'M0-8 2.4-2.6 8-2.2 3.8 1.6 5 7.2 0 4.3-5 7.2-3.8 1.6-8-2.2-2.4-2.6z';
const LEAF = 'M0 0C6-4 6-12 0-18-6-12-6-4 0 0z';
const GEM = 'M-7-3-3.5-7.5h7L7-3 0 8z';

const leaves = (count: number, from: number, step: number, radius: number): string =>
  Array.from(
    { length: count },
    (_, index) =>
      `<path d="${LEAF}" transform="rotate(${from - index * step})translate(0 ${-radius})rotate(-52)"/>`,
  ).join('');

/** Tubes of light: a wide faint stroke below a narrow white one. */
const tube = (path: string, color: string): string =>
  [
    [13, color, 0.16],
    [8, color, 0.32],
    [4, color, 1],
    [1.4, '#fff', 0.85],
  ]
    .map(
      ([width, paint, opacity]) =>
        `<path d="${path}" stroke="${paint}" stroke-width="${width}" opacity="${opacity}"/>`,
    )
    .join('');

const drawings = {
  neon: () =>
    `<g stroke-linecap="round">${tube(arc(-62, 112, 56), '#00e5ff')}${tube(arc(124, 286, 56), '#ff2d95')}${tube(arc(130, 180, 66), '#00e5ff')}${tube(arc(-50, 0, 66), '#ff2d95')}</g>`,

  bronze: () =>
    `${metal('m', '#ffd2a6', '#cd7f32', '#6e3a12', '#d9914a')}${ring(56, 11, '#4a250b')}${ring(56, 9, 'url(#m)')}${ring(52.2, 1, '#ffe0bf', ' opacity=".5"')}<g fill="#7a4317" stroke="#ffd2a6" stroke-width=".8">${around(12, (degrees) => `<circle r="2.2" transform="rotate(${degrees})translate(0-56)"/>`)}</g>`,

  silver: () =>
    `${metal('m', '#fff', '#aab6cc', '#5b6780', '#e8eef8')}<g fill="url(#m)" stroke="#475069" stroke-width=".8">${mirrored(leaves(6, 170, 21, 61))}</g>${ring(55, 9, '#3f485e')}${ring(55, 7, 'url(#m)')}${ring(55, 1, '#fff', ' opacity=".6"')}`,

  vinyl: () =>
    `${metal('m', '#4a4a58', '#17171d', '#0b0b0f', '#3a3a46')}${ring(61, 22, '#050507')}${ring(61, 20.5, 'url(#m)')}<g stroke="#fff" stroke-width=".5" opacity=".16">${[54, 57, 60, 63, 66, 69].map((radius) => `<circle r="${radius}"/>`).join('')}</g><g stroke="#fff" stroke-width="19" opacity=".13"><path d="${arc(28, 52, 61)}"/><path d="${arc(208, 232, 61)}"/><path d="${arc(34, 44, 61)}"/><path d="${arc(214, 224, 61)}"/></g>${ring(51, 2, '#ff4d6d')}`,

  gold: () =>
    `${metal('m', '#fff6c4', '#f5bd1f', '#9a5b06', '#ffe27a')}<g fill="url(#m)" stroke="#7a4604" stroke-width=".8">${mirrored(leaves(7, 172, 19, 62))}</g>${ring(55.5, 10, '#6b3d04')}${ring(55.5, 8, 'url(#m)')}${ring(55.5, 1.2, '#fffbe0', ' opacity=".7"')}<path d="M-15-56-19-74l10 7 9-10 9 10 10-7-4 18z" fill="url(#m)" stroke="#7a4604" stroke-width="1.4" stroke-linejoin="round"/>`,

  eq: () => {
    const bars = around(48, (degrees, index) => {
      const height = 5 + 15 * Math.abs(Math.sin(index * 1.31) * Math.cos(index * 0.47));
      return `M${point(degrees, 57)}L${point(degrees, 57 + height)}`;
    });
    return `${metal('m', '#22d3ee', '#6366f1', '#a855f7', '#ec4899')}${ring(52.5, 3, 'url(#m)')}<path d="${bars}" stroke="url(#m)" stroke-width="4" stroke-linecap="round"/>`;
  },

  diamond: () =>
    `${metal('m', '#fff', '#67e8f9', '#2b8fd0', '#c4f6ff')}${ring(55, 9, '#0c4a6b')}${ring(55, 7, 'url(#m)')}${ring(55, 1, '#fff', ' opacity=".8"')}${around(
      8,
      (degrees, index) =>
        `<g transform="rotate(${degrees})translate(0-60)scale(${index % 2 === 0 ? 1.35 : 0.85})"><path d="${GEM}" fill="url(#m)" stroke="#0c4a6b" stroke-linejoin="round"/><path d="M-7-3H7M-3.5-7.5 0-3l3.5-4.5M0-3V8" stroke="#fff" stroke-width=".7" opacity=".8"/></g>`,
    )}`,

  legend: () =>
    `${metal('m', '#f0abfc', '#a855f7', '#22d3ee', '#facc15')}<g fill="url(#m)" stroke="#3b0f63" stroke-width=".8">${mirrored(
      [0, 1, 2, 3, 4]
        .map(
          (index) =>
            `<path d="M0 0C9-8 9-${20 - index * 2} 2-${31 - index * 3}-7-20-8-8 0 0z" transform="rotate(${128 - index * 20})translate(0-55)rotate(${-46 + index * 5})"/>`,
        )
        .join(''),
    )}</g>${ring(55, 10, '#2a0b4a')}${ring(55, 8, 'url(#m)')}${ring(55, 1.2, '#fff', ' opacity=".75"')}<path d="${STAR}" fill="#fff3b0" stroke="#8a4d08" stroke-linejoin="round" transform="translate(0-63)scale(1.7)"/>`,
};

export const frames: readonly (readonly [name: string, svg: string])[] = Object.entries(drawings).map(
  ([name, draw]) => [
    name,
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="-${REACH} -${REACH} ${REACH * 2} ${REACH * 2}" fill="none">${draw()}</svg>`,
  ],
);
