/** The ten classic themes; their colours stand in `style/themes.css`. */

import { haptic } from '../../core/haptic';
import { page, provide } from '../../core/page';
import { writeText } from '../../core/storage';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { html, render } from '../../ui/markup/markup';
import { addCard, settingsPage } from './settings-pages';

declare module '../../core/page' {
  interface PageOperations {
    applyTheme(id: string): void;
    renderThemeList(): void;
  }
}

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
    page.renderThemeList();
    haptic();
  },
  renderThemeList() {
    const current = root.dataset['theme'] ?? 'dark';
    const list = byId('themeList');
    const hadKeyboard = list.contains(document.activeElement);
    render(
      list,
      html`${THEMES.map(({ id, name }) => {
        const on = id === current;
        return html`
          <button type="button" class="theme-row ${on && 'on'}" aria-pressed="${String(on)}" data-click="apply ${id}">
            <i class="theme-colours" data-theme="${id}"></i><span>${name}</span>${on && ' ✓'}
          </button>`;
      })}`,
    );
    if (hadKeyboard) list.querySelector<HTMLElement>('.on')?.focus();
  },
});

export function startThemes(): void {
  const card = addCard(
    'design',
    html`<section class="card" id="themeCard"><h3 class="label">Design</h3><div id="themeList"></div></section>`,
  );
  handleActions(card, { apply: ({ argument }) => page.applyTheme(argument) });
  settingsPage('design').addEventListener('shown', () => page.renderThemeList());
}
