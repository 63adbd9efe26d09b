/** The twelve designs that the program brings along. */
import type { ThemeDraft } from '../../facades/designs';
import { DEFAULT_DESIGN } from './theme-draft';

/** Name, accent, panel, background, line, muted text. */
const ROWS = [
  ['Kavoron', '#00D9FF', '#12141C', '#0A0B10', '#23283A', '#8A8F9C'],
  ['Apple Music', '#FA2D48', '#1C1C1E', '#000000', '#2C2C2E', '#8E8E93'],
  ['Neon Nacht', '#FF2BD6', '#14081F', '#0B0414', '#3A1A55', '#A78BC4'],
  ['Sunset', '#FF8A3D', '#1F1210', '#120907', '#4A2A1E', '#C4A08A'],
  ['Wald', '#4ADE80', '#0F1A14', '#08120C', '#1E3A2A', '#8AB49C'],
  ['Ozean', '#38BDF8', '#0E1826', '#070E18', '#1E3350', '#8CA8C8'],
  ['Rosé', '#FB7185', '#1C1017', '#110A0F', '#4A2532', '#C49AA8'],
  ['Mono', '#FFFFFF', '#151515', '#0A0A0A', '#2A2A2A', '#8A8A8A'],
  ['Gold', '#FACC15', '#1A170C', '#0F0D06', '#3D3416', '#B8AD86'],
  ['Lavendel', '#A78BFA', '#15121F', '#0C0A14', '#2E2747', '#A39CC0'],
  ['🎃 Halloween', '#FF7A18', '#1A1020', '#0D0710', '#3B2440', '#B49AB8'],
  ['🎄 Weihnachten', '#E63946', '#101A16', '#08100C', '#23402F', '#9FB8A8'],
] as const;

/**
 * Each row is spread over `DEFAULT_DESIGN`, so a preset is a complete design that sets just the
 * five palette colours. 'Mono' has the accent '#FFFFFF' but keeps the default viz_color '#00D9FF'
 * and a player_blur of 90; 'Kavoron' equals the defaults throughout. The studio picks presets by
 * their position here, so what is drawn from this list has to keep its order.
 */
export const PRESETS: readonly { name: string; data: ThemeDraft }[] = ROWS.map(
  ([name, accent, panel, background, line, muted]) => ({
    name,
    data: { ...DEFAULT_DESIGN, accent, panel, background, line, muted },
  }),
);
