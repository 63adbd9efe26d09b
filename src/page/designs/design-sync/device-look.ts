/** The look of this device as one record, and such a record of another device laid over this one. */
import { page, state } from '../../core/page';
import { readText } from '../../core/storage';
import type { DesignSyncRecord, ThemeDraft } from '../../facades/designs';
import { refreshTiles } from '../../frame/preview-tiles/tiles';
import { classicColors, isClassicTheme } from '../design-record/classic-colors';
import { commitDesign, committedDesign } from '../design-record/committed-design';
import { classicTheme, readVisualizer, storeVisualizer } from '../design-record/stored-design';
import { DEFAULT_DESIGN, normalizeDesign } from '../design-record/theme-draft';
import { changeSeasonSettings, seasonSettings } from '../seasons/seasons';
import { replaceWallpaper, wallpaperSettings } from '../wallpaper/wallpaper-settings';

/** What came from the server: any field may be missing or wrong. */
export type ReceivedLook = Readonly<Record<string, unknown>>;

const layoutNow = (): DesignSyncRecord['layout'] => ({
  miniplayer_pos: readText('kavoron_miniplayer_pos') === 'bottom' ? 'bottom' : 'top',
  sidebar: readText('kavoron_sidebar_mode') === 'compact' ? 'compact' : 'full',
});

/** A classic theme goes out as a whole design too, for the platforms that know no other. */
function themeNow(): ThemeDraft {
  const classic = { ...DEFAULT_DESIGN, ...readVisualizer(), ...classicColors(classicTheme()) };
  const theme = committedDesign() ?? classic;
  return { ...theme, fs_visualizer_theme: state.fsTheme || theme.fs_visualizer_theme || 'cover' };
}

/** `received` keeps what other platforms have added. */
export function lookNow(received: ReceivedLook): DesignSyncRecord {
  return {
    ...received,
    v: 1,
    custom: committedDesign() !== null,
    classic: classicTheme(),
    theme: themeNow(),
    layout: layoutNow(),
    wall: wallpaperSettings(),
    season: seasonSettings(),
  };
}

function applyClassic(id: string, theme: ReceivedLook): void {
  const isInForce = classicTheme() === id && document.documentElement.dataset['theme'] === id;
  if (committedDesign() || !isInForce) page.applyTheme(id);
  const { viz_beat_fx, fs_visualizer_theme: style } = theme;
  storeVisualizer({ ...normalizeDesign(theme), viz_beat_fx: viz_beat_fx !== false });
  if (typeof style === 'string' && style && style !== state.fsTheme) page.setFsTheme(style);
}

function applyTheme({ custom, classic, theme }: ReceivedLook): void {
  const design = theme instanceof Object ? (theme as ReceivedLook) : {};
  if (custom === false && isClassicTheme(classic)) applyClassic(classic, design);
  else if (design['accent']) commitDesign(design);
}

function applyLayout({ layout }: ReceivedLook): void {
  const { miniplayer_pos: position, sidebar } = (layout ?? {}) as ReceivedLook;
  const now = layoutNow();
  if ((position === 'top' || position === 'bottom') && position !== now.miniplayer_pos) {
    page.setMiniplayerPos(position);
  }
  if ((sidebar === 'full' || sidebar === 'compact') && sidebar !== now.sidebar) page.setSidebarMode(sidebar);
}

/** Each of them may fail without taking the rest of the look along. */
function applyPart<Settings>(now: Settings, received: unknown, apply: (settings: Settings) => void): void {
  if (!(received instanceof Object)) return;
  try {
    if (JSON.stringify(now) !== JSON.stringify(received)) apply(received as Settings);
  } catch (failure) {
    console.warn('[Design-Sync]', failure);
  }
}

/** Throws when the record can't be laid over this device's look. */
export function applyLook(record: ReceivedLook): void {
  applyTheme(record);
  applyPart(seasonSettings(), record['season'], changeSeasonSettings);
  applyPart(wallpaperSettings(), record['wall'], replaceWallpaper);
  applyLayout(record);
  refreshTiles();
}
