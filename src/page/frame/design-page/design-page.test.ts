// @vitest-environment happy-dom
import { beforeAll, expect, it } from 'vitest';
import { openEmptyPage } from '../../../../test/page';
import type { DesignStudio, ThemeDraft } from '../../facades/designs';
import { byId } from '../../ui/markup/elements';
import { startSettingsWindow } from '../settings/settings-window';
import { startDesignPage } from './design-page';

// The settings window starts first, because the design page adds its card to that window's pages.
beforeAll(() => {
  openEmptyPage();
  startSettingsWindow();
  startDesignPage();
});

const colors = {
  accent: '#aa0000',
  panel: '#111111',
  background: '#000000',
  line: '#222222',
  muted: '#888888',
};
/**
 * `heads` and `marked` read the box anew at each call, so they see what the latest redraw left
 * there.
 */
const heads = () => [...byId('dpBox').querySelectorAll('h3')].map(({ textContent }) => textContent);
const marked = () =>
  [...byId('dpBox').querySelectorAll<HTMLElement>('.on')].map(({ dataset }) => dataset['v']);
const choose = (value: string) => byId('dpBox').querySelector<HTMLElement>(`[data-v="${value}"] b`)?.click();

it('shows which palette or theme is in force, and offers the studio only where there is one', () => {
  window.KavoronSettings?.open('design');
  expect([heads(), marked()]).toEqual([['Klassisch'], ['dark']]);
  choose('rose');
  expect([marked(), document.documentElement.dataset['theme']]).toEqual([['rose'], 'rose']);

  let current: Partial<ThemeDraft> | null = null;
  let opened = 0;
  // Both palettes share all colours but the accent, so only the accent decides which one is
  // marked. The second name holds markup, which has to come through as plain text.
  const palettes = [
    { name: 'Glut', data: { ...colors } },
    { name: '<b>Gras</b>', data: { ...colors, accent: '#00AA00' } },
  ];
  // `#00AA00` comes back from `current` as `#00aa00`, so the palette is found again only if the
  // comparison ignores case.
  window.KavoronDesignStudio = {
    palettes,
    current: () => current,
    // As the studio keeps it
    apply: (design: Partial<ThemeDraft>) =>
      (current = { ...design, accent: design.accent?.toLowerCase() ?? '' }),
    open: () => opened++,
  } as unknown as DesignStudio;
  // The studio has no design of its own yet, so the theme keeps its mark.
  window.dispatchEvent(new Event('kavoron-design-changed'));
  expect(marked()).toEqual(['rose']);
  choose('<b>Gras</b>');
  expect(marked()).toEqual(['<b>Gras</b>']);
  // The second heading joins "Vorlagen" with the text of its `small` element, which shows only
  // while a design is in force.
  expect(heads()).toEqual(['🎨 Design-Studio', 'Vorlageneigenes Design aktiv', 'Klassisch']);

  byId('dpBox').querySelector<HTMLElement>('.dp-studio')?.click();
  expect([opened, byId('settingsPanel').classList.contains('show')]).toEqual([1, false]);
});
