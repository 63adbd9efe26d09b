/** What the guided tour, the news of each version and the settings' pictures offer the rest of the page. */
import type { Markup } from '../ui/markup/markup';

export interface ChangelogChange {
  kind: 'new' | 'improved' | 'fixed' | 'security';
  title: Markup;
  /** More about it, if there is any, and in points. */
  detail: Markup | '';
  sub: readonly Markup[];
}

export interface ChangelogRelease {
  /** Such as "1.67.0". */
  version: string;
  headline: string;
  /** Such as "25.11.2026"; empty for the oldest. */
  date: string;
  changes: readonly ChangelogChange[];
}

/** What can be chosen from tiles: value, name and what stands below it. */
export type TileRow = readonly [value: string, name: string, subtitle?: string];

declare global {
  interface Window {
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
    KavoronTour?: { start(again?: boolean): void };
    KavoronWhatsNew?: { showAll(): void; showVersion(version: string): void };
    /** Every release, the newest first: the program's own. */
    KAVORON_CHANGELOG?: readonly ChangelogRelease[];
  }
}
