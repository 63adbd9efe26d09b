/** The rows of the queue panel. Long queues need many at once, so they are copies of one pattern. */

import type { TrackName } from '../../../shared/records';
import { splitArtistTitle } from '../../../shared/track-name';
import { state } from '../../core/page';
import { t } from '../../core/text';
import { cover } from '../../ui/lists/covers';
import { markCurrent, nameRow } from '../../ui/lists/row-names';
import { closeIcon, dragIcon } from '../../ui/markup/icons';
import { append, html, render } from '../../ui/markup/markup';

const pattern = document.createElement('template');
render(
  pattern,
  html`<div class="qrow row" tabindex="-1" data-click="jump" data-keydown="key">${cover('')}<span class="qrow-idx"></span><span class="qrow-name row-text no-i18n"><b class="row-title"></b><small class="row-sub"></small></span><button type="button" class="qrow-btn icon-btn small" tabindex="-1" data-click="remove" title="Entfernen">${closeIcon}</button><button type="button" class="qrow-handle icon-btn small" tabindex="-1" data-click="stay" data-pointerdown="drag" title="Ziehen zum Verschieben (Alt + ↑ ↓)">${dragIcon}</button></div>`,
);

function copyOf(selector: string): HTMLElement {
  const element = pattern.content.querySelector(selector)?.cloneNode(true);
  if (element instanceof HTMLElement) return element;
  throw new Error(`The queue's rows have no ${selector}`);
}

export function createRow(name: TrackName): HTMLElement {
  const row = copyOf('.qrow');
  const { artist, title } = splitArtistTitle(name);
  const [art, , text] = row.children;
  if (art instanceof HTMLElement) {
    art.classList.add('qrow-art');
    art.dataset['cover'] = name;
  }
  const [first, second] = text?.children ?? [];
  if (first) first.textContent = title;
  if (second) second.textContent = artist;
  if (first && window.KavoronSofort?.smartSet.has(name)) {
    append(first, html`<i title="${t('Empfehlung (Smart Shuffle)')}">✨</i>`);
  }
  nameRow(row);
  return row;
}

/** Tells a row where it stands; most of them stand where they stood. */
export function placeRow(row: HTMLElement, index: number): void {
  const isCurrent = index === state.currentIndex;
  row.classList.toggle('played', index < state.currentIndex);
  if (row.dataset['qi'] === String(index) && row.classList.contains('current') === isCurrent) return;
  row.dataset['qi'] = String(index);
  row.classList.toggle('current', isCurrent);
  markCurrent(row, isCurrent);
  const [art, number] = row.children;
  if (art) art.id = `qart-${index}`;
  if (number) number.textContent = String(index + 1);
  const button = row.querySelector('.qrow-btn');
  if (isCurrent) button?.remove();
  else if (!button) row.append(copyOf('.qrow-btn'));
}

export const indexOfRow = (element: Element | null | undefined) =>
  Number(element?.closest<HTMLElement>('.qrow')?.dataset['qi'] ?? -1);
