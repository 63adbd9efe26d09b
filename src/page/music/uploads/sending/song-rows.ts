/** Rows of songs that the user puts into an album's order. The list itself holds the order. */
import { t } from '../../../core/text';
import type { ActionCall } from '../../../ui/markup/actions';
import { chevronDownIcon, chevronUpIcon } from '../../../ui/markup/icons';
import { html, type Markup } from '../../../ui/markup/markup';

export const moveButtons = (): Markup =>
  html`<button type="button" class="icon-btn small" data-click="up" title="${t('Nach oben')}">${chevronUpIcon}</button>
    <button type="button" class="icon-btn small" data-click="down" title="${t('Nach unten')}">${chevronDownIcon}</button>`;

/** The neighbour moves, so that the row's own button keeps the keyboard. */
export const moveActions = {
  up({ element }: ActionCall): void {
    const row = element.closest('.ud-song');
    const above = row?.previousElementSibling;
    if (above) row.after(above);
    row?.scrollIntoView({ block: 'nearest' });
  },
  down({ element }: ActionCall): void {
    const row = element.closest('.ud-song');
    const below = row?.nextElementSibling;
    if (below) row.before(below);
    row?.scrollIntoView({ block: 'nearest' });
  },
};

/** Each row names its song by `data-song`. */
export const rowsOf = (form: HTMLElement) => [...form.querySelectorAll<HTMLElement>('.ud-song')];
