/** What stands in place of a list that hasn't come: that it is on its way, or why not, and how to ask again. */

import { t } from '../../core/text';
import { warningIcon } from '../markup/icons';
import { html, type Markup } from '../markup/markup';

/** The shape of the rows, or of the tiles, that are on their way; `text` is only read out. */
export const waitingRows = (text = '', count = 5): Markup =>
  html`${Array.from(
    { length: count },
    (_, index) =>
      html`<div class="row waiting-row" aria-hidden="${String(index > 0 || !text)}"><span class="cover skeleton"></span><span class="row-text"><i class="skeleton">${index === 0 && text}</i><i class="skeleton"></i></span></div>`,
  )}`;

/** `text` says what is on its way; the view's action "retry" asks again. */
export function waitingNote(problem: string | undefined, text?: string): Markup {
  if (problem === undefined) {
    return html`<div class="empty"><i class="spinner"></i>${text && html`<p>${text}</p>`}</div>`;
  }
  return html`<div class="empty error">${warningIcon}<p>${problem}</p>
    <button type="button" class="btn secondary" data-click="retry">${t('Nochmal versuchen')}</button></div>`;
}
