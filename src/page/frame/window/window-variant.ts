/** Marks the root element with window variant and theme before the body is laid out, so that the first frame is right. */
import { readText } from '../../core/storage';

export function markWindowVariant(): void {
  const query = new URLSearchParams(location.search);
  const { classList, dataset } = document.documentElement;
  if (query.get('miniPlayer') === '1') classList.add('mini-mode-early');
  if (query.get('equalizerWindow') === '1') classList.add('eq-window-early');
  dataset['theme'] = readText('kavoron_theme') ?? 'dark';
}
