/** Pictures of the sample people. */

const PEOPLE: Partial<
  Record<
    string,
    readonly [sky: string, ground: string, skin: string, hair: string, shirt: string, cut: string]
  >
> = {
  lena: [
    '#ffb36b',
    '#e2557b',
    '#f6cfae',
    '#5b2b1f',
    '#27485e',
    'M60 62c0-58 80-58 80 0 12 28 6 56 8 74H52c2-18-4-46 8-74z',
  ],
  jonas: [
    '#5ad1c8',
    '#2a6fb8',
    '#e9b48c',
    '#2b1d18',
    '#f2c14e',
    'M62 78c-6-50 22-56 44-52 26-4 38 20 32 52-6-16-14-22-38-22S68 62 62 78z',
  ],
  mira: [
    '#b9a2ff',
    '#5a3ea8',
    '#b97a56',
    '#17121c',
    '#ef6f6c',
    'M56 82C40 40 78 18 100 26c24-8 60 14 44 56 2 10-4 20-8 22H64c-6-4-10-12-8-22z',
  ],
};

export function portraitOf(name: string): string | undefined {
  const person = PEOPLE[name];
  if (!person) return undefined;
  const [sky, ground, skin, hair, shirt, cut] = person;
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 200 200">
<linearGradient id="s" x2="0" y2="1"><stop stop-color="${sky}"/><stop offset="1" stop-color="${ground}"/></linearGradient>
<path d="M0 0h200v200H0z" fill="url(#s)"/>
<path d="${cut}" fill="${hair}"/>
<path d="M84 112h32v36H84z" fill="${skin}" style="filter:brightness(.86)"/>
<path d="M28 200c2-40 30-56 56-60 8 12 24 12 32 0 26 4 54 20 56 60z" fill="${shirt}"/>
<path d="M68 76c0-44 64-44 64 0 0 30-14 50-32 50S68 106 68 76z" fill="${skin}"/>
<path d="M67 78c2-26 20-34 40-36 14 0 24 14 26 36 4-40-10-52-33-52S62 40 67 78z" fill="${hair}"/>
<g fill="#2a1c1a"><circle cx="87" cy="83" r="3.4"/><circle cx="113" cy="83" r="3.4"/></g>
<path d="M90 102c6 6 14 6 20 0" fill="none" stroke="#7c3a34" stroke-width="3.4" stroke-linecap="round"/>
</svg>`;
}
