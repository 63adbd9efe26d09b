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
  }
}
