/**
 * What the classic themes look like as designs of five colours: for platforms that know only those, and for the studio to
 * begin with. These are other colours than the page's own in places: the muted one of "dark" is brighter there.
 */
import type { ThemeDraft } from '../../facades/designs';

type Palette = Pick<ThemeDraft, 'background' | 'panel' | 'line' | 'accent' | 'muted'>;

/** Background, panel, line, accent, muted text. */
const ROWS: Readonly<Record<string, readonly [string, string, string, string, string]>> = {
  dark: ['#0A0B10', '#12141C', '#23283A', '#00D9FF', '#8A8F9C'],
  light: ['#F2F3F7', '#FFFFFF', '#DFE2EA', '#0091B3', '#6B7280'],
  midnight: ['#050914', '#0D1526', '#1F2C47', '#4EA8FF', '#7186A8'],
  sunset: ['#150A08', '#201009', '#3A2015', '#FF8A5C', '#B98B76'],
  graphite: ['#0C0C0D', '#17171A', '#2C2C31', '#9AA0AB', '#8A8A90'],
  forest: ['#070F0B', '#0E1A13', '#213829', '#3DDC84', '#7FA08C'],
  rose: ['#140810', '#1F0F1A', '#3D2030', '#FF6FA8', '#B98AA3'],
  contrast: ['#000000', '#0D0D0D', '#2C2C2C', '#FFFFFF', '#9A9A9A'],
  'violet-black': ['#08050F', '#120B1F', '#2C1C42', '#A855F7', '#9884B8'],
  'crimson-black': ['#0C0505', '#180A0A', '#3A1717', '#FF2D4A', '#B08585'],
};
const COLORS = new Map(Object.entries(ROWS));

export const isClassicTheme = (id: unknown): id is string => typeof id === 'string' && COLORS.has(id);

export function classicColors(id: string): Palette {
  const [background = '', panel = '', line = '', accent = '', muted = ''] =
    COLORS.get(id) ?? COLORS.get('dark') ?? [];
  return { background, panel, line, accent, muted };
}
