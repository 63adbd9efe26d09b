/** What the guided tour and the news of each version offer the rest of the page. */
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

declare global {
  interface Window {
    KavoronTour?: { start(again?: boolean): void };
    KavoronWhatsNew?: { showAll(): void; showVersion(version: string): void };
    /** Every release, the newest first: the program's own. */
    KAVORON_CHANGELOG?: readonly ChangelogRelease[];
  }
}
