/** The ten classic themes; their colours stand in `ui/style/themes.css`. */
import { haptic } from '../../core/haptic';
import { page, provide } from '../../core/page';
import { writeText } from '../../core/storage';

declare module '../../core/page' {
  interface PageOperations {
    applyTheme(id: string): void;
  }
}

/**
 * `applyTheme` puts the id on the root element and stores it, so a renamed id no longer matches
 * what users have saved.
 */
export const THEMES = [
  { id: 'dark', name: 'Dunkel (Standard)' },
  { id: 'light', name: 'Hell' },
  { id: 'midnight', name: 'Mitternachtsblau' },
  { id: 'sunset', name: 'Sonnenuntergang' },
  { id: 'graphite', name: 'Graphit' },
  { id: 'forest', name: 'Wald' },
  { id: 'rose', name: 'Rosé' },
  { id: 'contrast', name: 'Kontrast' },
  { id: 'violet-black', name: 'Lila Schwarz' },
  { id: 'crimson-black', name: 'Rot Schwarz' },
] as const;

const root = document.documentElement;

provide(page, {
  applyTheme(id) {
    root.dataset['theme'] = id;
    writeText('kavoron_theme', id);
    // Looked up on `page` at the time of the call, so the module that provides it may load later,
    // but before a theme is applied.
    page.renderThemeList();
    haptic();
  },
});
