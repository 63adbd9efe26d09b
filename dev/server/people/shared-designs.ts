/** The designs that people have shared: those of the community, and what accounts add to them. */
import type { Account } from '../accounts';
import { keep, type World } from '../world';
import { shortName } from './achievements';

export interface Design {
  id: number;
  name: string;
  description: string;
  /** Whose it is: an account's id, or nobody's on this server. */
  owner: number;
  author: string;
  data: Readonly<Record<string, unknown>>;
  isPublic: boolean;
  uses: number;
  /** Likes besides those of the server's accounts. */
  fans: number;
  likedBy: Set<number>;
}

const palette = (colors: string, more: object = {}) => {
  const [accent, panel, background, line, muted] = colors.split(' ').map((digits) => `#${digits}`);
  return { accent, panel, background, line, muted, ...more };
};

const community: readonly (readonly [name: string, author: string, uses: number, data: object])[] = [
  ['Leuchtturm', 'Marlene Vogt', 412, palette('E4572E FFFFFF F4F1EA DED8CC 6F6A60', { font_style: 'serif' })],
  ['Nordlicht', 'Tariq Benali', 388, palette('5EEAD4 0E1B1F 081114 1D3A40 8FB5B5')],
  ['Kassettendeck', 'Juna', 171, palette('F59E0B 211A14 15100B 43352A B7A288', { font_style: 'monospaced' })],
  ['Zuckerwatte', 'Kollektiv Hafenlicht', 96, palette('DB2777 FFF7FB FDEBF3 F3CFE0 8A5B72')],
  ['Mitternacht im Park', 'Marlene Vogt', 58, palette('A3E635 12170F 0A0D08 2A3622 93A186')],
  ['Schallplatte', 'Tariq Benali', 3, palette('EF4444 1A1A1A 0B0B0B 303030 949494', { cover_glow: true })],
];

const hostile = [
  { accent: 'red;}</style><img src=x onerror=alert(1)>', player_blur: '"><img src=x onerror=alert(1)>' },
  { accent: { toString: 1 }, lyrics_scale: [], art_corner_radius: 'url(x)', font_style: '__proto__' },
  { fs_visualizer_theme: '"><b>', viz_intensity: null, background: 7 },
];

const record = (id: number, name: string, author: string, uses: number, data: object): Design => ({
  id,
  name,
  author,
  uses,
  data: { ...data },
  description: '',
  owner: 0,
  isPublic: true,
  fans: Math.round(uses / 3),
  likedBy: new Set(),
});

export const designsOf = keep((_: World) =>
  community.map(([name, author, uses, data], index) => record(index + 1, name, author, uses, data)),
);

const many = Array.from({ length: 300 }, (_, index) =>
  record(
    ...([1000 + index, `Entwurf ${index + 1}`, `Gestalterin ${index % 40}`, index] as const),
    palette(
      `${(index * 55_799 + 0x90_80_70).toString(16).slice(-6).padStart(6, '8')} 15171C 0B0C10 2A2E38 9096A3`,
    ),
  ),
);
const wild = hostile.map((data, index) =>
  record(2000 + index, `<img src=x onerror=alert(${index})>`, 'שלום "עולם" (live)', 1e6, data),
);

/** What an account finds: nothing, as much as there can be, what tries to break the page, or what people like. */
export function publicDesigns(world: World, account: Account): readonly Design[] {
  const shared = designsOf(world).filter(({ isPublic }) => isPublic);
  const extra: Readonly<Record<string, readonly Design[]>> = { viel: many, riesig: many, wild };
  const short = shortName(account);
  return short === 'leer' ? [] : [...shared, ...(extra[short] ?? [])];
}
