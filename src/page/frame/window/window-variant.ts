/** Marks the root element with window variant and theme before the body is laid out, so that the first frame is right. */
import { readText } from '../../core/storage';

const THEME_KEY = 'kavoron_theme';

export function markWindowVariant(): void {
  const query = new URLSearchParams(location.search);
  const { classList, dataset } = document.documentElement;
  if (query.get('miniPlayer') === '1') classList.add('mini-mode-early');
  if (query.get('equalizerWindow') === '1') classList.add('eq-window-early');
  dataset['theme'] = readText(THEME_KEY) ?? 'dark';
  // Another window has chosen one.
  window.addEventListener('storage', ({ key, newValue }) => {
    if (key === THEME_KEY) dataset['theme'] = newValue ?? 'dark';
  });
}
