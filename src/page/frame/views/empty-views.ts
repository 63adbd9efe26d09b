/** Views whose feature isn't part of the program yet say so, instead of staying blank. */

import { whenStarted } from '../../core/started';
import { sparklesIcon, usersIcon } from '../../ui/markup/icons';
import { html, render } from '../../ui/markup/markup';
import { addTab } from './views';

export function startEmptyViews(): void {
  addTab('jam', 'Jam', usersIcon, 50);
  whenStarted(() => {
    for (const view of document.querySelectorAll('.view:empty')) {
      render(
        view,
        html`<div class="empty">${sparklesIcon}<h3>Hier entsteht etwas</h3><p>Dieser Bereich kommt mit einer der nächsten Versionen.</p></div>`,
      );
    }
  });
}
