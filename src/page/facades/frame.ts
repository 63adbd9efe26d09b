/** What the window's frame offers the rest of the page. */
import type { Markup } from '../ui/markup/markup';

export interface SettingsSection {
  key: string;
  title: string;
  /** The line under the title in the list of sections. */
  sub: string;
  /** Fills the square behind the icon. */
  color: string;
  /** One of the program's icons, or the drawing elements of another one on a 24 × 24 grid. */
  icon: Markup | string;
  /** Called when the user picks the section in the list, and when the start comes back to it. */
  onShow?(): void;
}

/** What can be chosen from tiles: value, name and what stands below it. */
export type TileRow = readonly [value: string, name: string, subtitle?: string];

declare global {
  interface Window {
    KavoronSettings?: {
      /** Turns the window to a section, without opening it. */
      show(key: string): void;
      /** Adds a section behind another one, and returns its page to be filled. */
      addSection(section: SettingsSection, after?: string): HTMLElement;
      /** Shows a count beside the section's name; 0 takes it away. */
      setBadge(key: string, count?: number): void;
      /** Whether the user sees this section now. */
      isOn(key: string): boolean;
      open(key: string): void;
    };
    /** The coloured card at the head of a settings page; `icon` is an emoji or a picture. */
    KavoronHero?: (
      key: string,
      color: string,
      icon: string | Markup,
      title: string,
      text: string,
      extra?: Markup,
    ) => Markup;
    /** Tiles with a small picture of what each value looks like. */
    KavoronStylePv?: {
      /** The attribute carries a tile's value. */
      tiles(
        rows: readonly TileRow[],
        isOn: (value: string) => boolean,
        attribute: string,
        picture: (value: string) => Markup,
        extraClass?: string,
      ): Markup;
      /** Rows and pictures of the fullscreen designs, the player bar's places and the sidebar's widths. */
      readonly FS: readonly TileRow[];
      readonly MP: readonly TileRow[];
      readonly SB: readonly TileRow[];
      fs(value: string): Markup;
      mp(value: string): Markup;
      sb(value: string): Markup;
      /** Shows what has been chosen elsewhere. */
      refresh(): void;
    };
  }
}
