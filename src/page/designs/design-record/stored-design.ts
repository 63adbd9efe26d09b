/** The user's design as the device keeps it. */
import { readJson, readText, writeJson, writeText } from '../../core/storage';
import type { ThemeDraft, VisualizerSettings } from '../../facades/designs';
import { layColors } from './lay-design';
import { normalizeDesign } from './theme-draft';

export const DESIGN_KEY = 'kavoron_theme_draft_v1';
/** For the fullscreen player, which has no design to ask under a classic theme. */
const VISUALIZER_KEY = 'kavoron_fs_viz';

/** Null while a classic theme is in force. */
export function readDesign(): ThemeDraft | null {
  const stored = readJson(DESIGN_KEY);
  return stored instanceof Object ? normalizeDesign(stored) : null;
}

export function storeDesign(design: ThemeDraft | null): void {
  if (!design) {
    writeText(DESIGN_KEY, null);
    return;
  }
  writeJson(DESIGN_KEY, design);
  storeVisualizer(design);
}

export function storeVisualizer(design: VisualizerSettings): void {
  const { viz_color_mode, viz_color, viz_intensity, viz_beat_fx, fs_mix_anim } = design;
  writeJson(VISUALIZER_KEY, {
    viz_color_mode,
    viz_color,
    viz_intensity,
    viz_beat_fx,
    fs_mix_anim: fs_mix_anim !== false,
  });
}

export function readVisualizer(): Partial<VisualizerSettings> {
  const stored = readJson(VISUALIZER_KEY);
  return stored instanceof Object ? stored : {};
}

export const classicTheme = (): string => readText('kavoron_theme') ?? 'dark';

/** Colours the page before it has a body, so that its first picture is right. */
export function layStoredColors(): void {
  const design = readDesign();
  if (design) layColors(design);
}
