/** What designs, wallpaper and seasons offer the rest of the page. Colours are "#" and six hexadecimal digits. */
import type { BaseSeason, Season } from '../../shared/season';
import type { Markup } from '../ui/markup/markup';

/** How the fullscreen player's visualizer looks. */
export interface VisualizerSettings {
  viz_color_mode: 'accent' | 'cover' | 'rainbow' | 'custom';
  viz_color: string;
  /** From 0.4 to 1.6. */
  viz_intensity: number;
  viz_beat_fx: boolean;
  /** Whether covers collide when songs are mixed. */
  fs_mix_anim: boolean;
}

/** A design of the user's: the same record on every platform, which may add fields of its own. */
export interface ThemeDraft extends VisualizerSettings {
  accent: string;
  panel: string;
  background: string;
  line: string;
  muted: string;
  fs_visualizer_theme: string;
  /** From 0.7 to 1.8. */
  lyrics_scale: number;
  /** From 0 to 150; the page blurs by half of it. */
  player_blur: number;
  /** In pixels. */
  art_corner_radius: number;
  /** Whether the cover's colours shine behind the fullscreen player. */
  ambient_enabled: boolean;
  font_style: 'default' | 'rounded' | 'serif' | 'monospaced';
  lyrics_accent: boolean;
  lyrics_centered: boolean;
  cover_glow: boolean;
  accent_play_button: boolean;
  /** Only for other platforms. */
  mini_player_blur: boolean;
  progress_accent: boolean;
}

export type DesignStudioTab = 'designs' | 'colors' | 'player' | 'wall' | 'style';

export interface DesignStudio {
  /** Lays a design on the page and keeps it; null goes back to the classic theme. */
  apply(design: Partial<ThemeDraft> | null): void;
  /** The design in force; null under a classic theme. Only to be read, as is the draft. */
  current(): ThemeDraft | null;
  readonly palettes: readonly { name: string; data: ThemeDraft }[];
  open(tab?: DesignStudioTab): void;
  /** Asks about unsaved changes, unless they are to be kept. */
  close(keep?: boolean): void;
  /** What is being edited; null while the studio is closed. */
  draft(): ThemeDraft | null;
  isOpen(): boolean;
}

/** A picture or video behind the fullscreen player; strengths are those of the design studio's sliders. */
export interface WallpaperSettings {
  on: boolean;
  src: 'cover' | 'file';
  fit: 'cover' | 'contain';
  /** Darkness in per cent. */
  dim: number;
  /** In degrees; `hueDur` is the seconds of a full turn. */
  hue: number;
  hueRotate: boolean;
  hueDur: number;
  hueBeat: boolean;
  hueBass: boolean;
  hueBassStr: number;
  resetSilent: boolean;
  blurBeat: boolean;
  blurStr: number;
  bounce: boolean;
  bounceStr: number;
  shake: boolean;
  shakeStr: number;
  hilight: boolean;
  hilightStr: number;
  wobble: boolean;
  wobbleStr: number;
  wobbleSpeed: number;
  glitch: boolean;
  glitchFreq: number;
  glitchErr: number;
  glitchBass: number;
  glitchOpacity: number;
}

export interface SeasonSettings {
  mode: 'auto' | 'off';
  /** Always true: other platforms have switches for them. */
  colors: boolean;
  fx: boolean;
}

/** The look that follows the user to other devices; what these add is passed on. */
export interface DesignSyncRecord {
  v: 1;
  /** Whether `theme` is a design of the user's; else it describes the classic theme. */
  custom: boolean;
  classic: string;
  theme: ThemeDraft;
  layout: { miniplayer_pos: 'top' | 'bottom'; sidebar: 'full' | 'compact' };
  wall?: WallpaperSettings;
  season?: SeasonSettings;
}

export interface Seasons {
  /** The design of the season that is in force. */
  current(): Season | null;
  /** Looks anew, and brings this window in line with it. */
  apply(): void;
  bySeasonDate(date?: Date): Season | null;
  baseSeason(date?: Date): BaseSeason;
  easter(year: number): Date;
  readonly HOL: readonly Season[];
  /** Asks the server what the administrators chose for everybody. */
  fetchServer(): Promise<void>;
  /** Shows a season on this device alone; an empty text ends it. */
  preview(season: Season | 'none' | ''): void;
  previewMode(): string;
  get(): SeasonSettings;
  set(settings?: SeasonSettings): void;
}

declare global {
  interface Window {
    KavoronDesignStudio?: DesignStudio;
    KavoronWallpaper?: {
      get(): WallpaperSettings;
      /** What the settings lack goes back to its default. */
      apply(settings: Partial<WallpaperSettings>): void;
      /** The design studio's tab, and its controls once it is drawn; they call back to have it drawn anew. */
      studioHtml(): Markup;
      bindStudio(root: HTMLElement, rerender: () => void): void;
    };
    KavoronSeason?: Seasons;
    KavoronDesignSync?: { pull(): Promise<void>; push(): Promise<void>; snapshot(): DesignSyncRecord };
  }

  interface WindowEventMap {
    /** Another design, wallpaper or season is in force. */
    'kavoron-design-changed': Event;
  }
}
