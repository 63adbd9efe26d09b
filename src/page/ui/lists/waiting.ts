/** What stands in place of a list that hasn't come: that it is on its way, or why not, and how to ask again. */

import { t } from '../../core/text';
import { warningIcon } from '../markup/icons';
import { html, type Markup } from '../markup/markup';

/** `text` says what is on its way; the view's action "retry" asks again. */
export function waitingNote(problem: string | undefined, text?: string): Markup {
  if (problem === undefined) {
    return html`<div class="empty"><i class="spinner"></i>${text && html`<p>${text}</p>`}</div>`;
  }
  return html`<div class="empty error">${warningIcon}<p>${problem}</p>
    <button type="button" class="btn secondary" data-click="retry">${t('Nochmal versuchen')}</button></div>`;
}
