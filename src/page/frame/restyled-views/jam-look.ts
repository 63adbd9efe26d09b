/** The view of jams: its head, and the two ways into a jam side by side. */
import './jam-look.css';
import { page } from '../../core/page';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { create, html, prepend } from '../../ui/markup/markup';
import { viewHero } from '../preview-tiles/hero-card';

const TITLE = 'Gemeinsam hören';

const iconTile = (emoji: string) => html`<span class="vw-icon">${emoji}</span>`;

const friendsCard = html`<section class="card vw-friends">
  ${iconTile('👋')}
  <div><b>Bei Freunden mithören</b><p class="hint">Ganz ohne Jam: in der Freundesliste links auf 🎧 klicken – du hörst live, was sie gerade hören.</p></div>
  <button type="button" class="btn secondary" data-click="friends">Freunde</button>
</section>`;

/** Puts the card that starts a jam beside the one that joins it. */
function pairCards(start: HTMLElement, code: HTMLElement): void {
  const cards = [...start.querySelectorAll<HTMLElement>(':scope > .card')];
  const join = cards.find((card) => card.contains(code));
  // The cards between the two have ids, by which their features fill them.
  const host = cards.find((card) => card !== join && !card.id && card.querySelector('button'));
  if (!join || !host) return;

  const pair = create(html`<div class="vw-pair"></div>`);
  host.before(pair);
  pair.append(host, join);
  prepend(host, iconTile('🎧'));
  prepend(join, iconTile('🔑'));
  join.querySelector('button')?.classList.remove('secondary', 'quiet');
  code.addEventListener('keydown', ({ key }) => {
    // A form has its own way.
    if (key === 'Enter' && !code.closest('form')) void page.joinJamFromInput?.();
  });

  if (!window.KavoronFriends) return;
  const friends = create(friendsCard);
  handleActions(friends, { friends: () => window.KavoronFriends?.open() });
  pair.after(friends);
}

export function restyleJam(view: HTMLElement): void {
  const start = byId('jamStartView');
  const heading = start.querySelector(':scope > :is(h1, h2, h3)');
  const description = heading?.nextElementSibling;
  heading?.classList.add('vw-hide');
  if (description?.matches('p')) description.classList.add('vw-hide');
  prepend(
    start,
    viewHero(
      '#FF9F0A',
      '🎉',
      TITLE,
      'Starte einen Jam: eine gemeinsame Warteschlange, jeder kann Titel hinzufügen. Oder hör einfach bei Freunden mit.',
    ),
  );
  // The title of a running jam; while this view shows, its head card is the title.
  const title = view.querySelector(':scope > .view-large-title');
  start.after(title ?? create(html`<h1 class="view-large-title">${TITLE}</h1>`));
  const code = document.getElementById('jamJoinCodeInput');
  if (code) pairCards(start, code);
}
