/** Invites somebody who has no music yet to find a first song. */

import { onSignInChange } from '../../core/session';
import { whenOffered } from '../../core/started';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { searchIcon } from '../../ui/markup/icons';
import { html, type Markup } from '../../ui/markup/markup';
import { openSearch } from '../search/search-overlay';

export const firstSteps: Markup = html`<section id="homeFirstSteps">
  <div hidden>
    <h2>Welcher Song geht dir gerade nicht aus dem Kopf?</h2>
    <p class="muted">Such ihn, und er spielt sofort. Was dir gefällt, sammelst du mit ♥.</p>
    <div class="line">
      <button type="button" class="btn large" data-click="search">${searchIcon}Song suchen<kbd>Strg K</kbd></button>
      <button type="button" class="btn quiet large" data-click="import">Playlisten übernehmen</button>
    </div>
  </div>
</section>`;

let isWanted = false;
/** Whether the pointer has moved over the songs since the user came: before that they came to lie below it by chance. */
let hasAimed = false;

function draw(): void {
  const section = byId('homeFirstSteps');
  section.classList.remove('waiting');
  for (const part of section.children) part.toggleAttribute('hidden', !isWanted);
}

/** With the first song the invitation stays until the view is called up again: what lies below it would jump. */
export function showFirstSteps(wanted: boolean): void {
  const wasWanted = isWanted;
  isWanted = wanted;
  if (wasWanted && !wanted) return;
  // It stands above the songs, and a press shall hit the one that it was meant for.
  const pointed = wanted && !wasWanted && hasAimed && document.querySelector('.shelf:hover');
  if (pointed) pointed.addEventListener('pointerleave', draw, { once: true });
  else draw();
}

export function hideFirstSteps(): void {
  isWanted = false;
  draw();
}

export function startFirstSteps(): void {
  const section = byId('homeFirstSteps');
  handleActions(section, {
    search: () => openSearch(),
    import: () => whenOffered('KavoronImport', (dialog) => dialog.open()),
  });
  const view = section.closest('.view');
  view?.addEventListener('shown', draw);
  view?.addEventListener('pointermove', () => {
    hasAimed = true;
  });
  onSignInChange(() => {
    hasAimed = false;
  });
}
